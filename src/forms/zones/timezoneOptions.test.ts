import { expect, test } from 'vitest'
import type { ServerTimezone } from '@/core/records/serverTimezone'
import { findTimezones, isTimezoneChoiceNeeded, timezoneOptions } from './timezoneOptions'

function zone(code: string, names: Partial<ServerTimezone> = {}): ServerTimezone {
  return {
    code,
    ianacode: '',
    offset: 0,
    standardcode: '',
    othercodes: [],
    description: `Zone ${code}`,
    disabled: false,
    ...names,
  }
}

const timezones = [
  zone('A', { ianacode: 'Asia/Kolkata' }),
  zone('B', { othercodes: ['Romance Standard Time'] }),
  zone('C', { standardcode: 'CET' }),
  zone('D'),
  zone('UTC', { disabled: true }),
]

test.each([
  [{ activeTimezones: ['B'], timezone: 'C' }, ['B', 'C', '', 'A', 'D', 'UTC']],
  [{ activeTimezones: [] }, ['', 'A', 'B', 'C', 'D', 'UTC']],
  [{ timezone: 'C' }, ['A', 'B', 'C', 'D', 'UTC']],
  [{ timezone: ['A', 'C'], excludeSelected: true }, ['B', 'D', 'UTC']],
])('%j lists %j', (choice, expected) => {
  expect(timezoneOptions(timezones, choice).map(({ code }) => code)).toEqual(expected)
})

test.each([
  ['kolkata', ['A']],
  ['ROMANCE', ['B']],
  ['cet', ['C']],
  ['zone', ['A', 'B', 'C', 'D', 'UTC']],
  ['nowhere', []],
])('searching %j finds %j', (term, expected) => {
  expect(findTimezones(timezones, term).map(({ code }) => code)).toEqual(expected)
})

test.each([
  [['A'], 'A', false],
  [['A'], 'B', true],
  [['A', ''], undefined, false],
  [[], 'A', true],
  [undefined, 'A', true],
])('with %j in play and %j chosen a choice is needed: %s', (active, timezone, expected) => {
  expect(isTimezoneChoiceNeeded(active, timezone)).toBe(expected)
})
