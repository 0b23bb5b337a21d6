/*
 * Checks passwords against complexity values read as bit masks, where bit 0 stands for the first
 * of eight rules. A rule whose bit is off passes, whatever the password.
 */
import { expect, test } from 'vitest'
import { useValidatePasswordStore } from './validatePasswordStore'

const owner = { userName: 'maren.holt', email: 'mh@norvale.example' }

// Rows hold the password, the complexity and the indexes of the failing rules. 12 is 4 + 8, so
// “Ab” fails rules 2 and 3.
test.each([
  // The default: lower-case and upper-case letters.
  ['secret', 3, [1]],
  ['Secret', '3', []],
  ['ÉÄß', 3, [0, 1]],
  ['', 0, []],
  ['Ab', 12, [2, 3]],
  ['Ab1\u00a0', 15, []],
  ['Ab1€', 15, [3]],
  ['maren.holt', 16, [4]],
  ['Maren.holt', 16, []],
  ['mh@norvale.example', 32, [5]],
  // The name's first, middle and last three characters; then a match of only two.
  ['xmarx', 64, [6]],
  ['xn.hx', 64, [6]],
  ['xoltx', 64, [6]],
  ['xltmax', 64, []],
  ['Summer-ple', 128, [7]],
  [undefined, 0, []],
  [undefined, 21, [0, 2, 4]],
])('%j under the rules %s fails %j', (password, complexity, failed) => {
  const { isValid, validations } = useValidatePasswordStore().test(password, complexity, owner)
  expect(validations).toHaveLength(8)
  expect(validations.flatMap((passes, rule) => (passes ? [] : rule))).toEqual(failed)
  expect(isValid).toBe(!failed.length)
})

test('a name without three characters forbids nothing', () => {
  // 192 is 64 + 128, which turns on both rules about shared runs.
  const { isValid } = useValidatePasswordStore().test('ab', 192, { userName: 'ab', email: null })
  expect(isValid).toBe(true)
})
