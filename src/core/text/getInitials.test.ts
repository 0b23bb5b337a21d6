import { expect, test } from 'vitest'
import { getInitials } from './getInitials'

test.each([
  ['anna', 'AN'],
  ['McDonald', 'MD'],
  ['Jean-Luc Picard', 'JL'],
  ['Room 0 42', 'R4'],
  ['Team 3 Block 7', 'T3'],
  ['Bay 1 2', 'B12'],
  ['Łukasz Żak (extern)', 'ŁŻ'],
  ['李小龙', '李小'],
  ['🦊', ''],
  [undefined, ''],
])('%s gives %s', (name, initials) => {
  expect(getInitials(name)).toBe(initials)
})
