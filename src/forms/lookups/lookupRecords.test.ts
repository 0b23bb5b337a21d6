/*
 * Checks which records a value stands for and how texts are compared, on three plain options and
 * one unsaved record.
 */
import { expect, test } from 'vitest'
import { chosenRecords, matches, newRecord } from './lookupRecords'

const [screen, board, lamp] = ['Screen', 'Board', 'Lamp'].map((displayfield, index) => ({
  valuefield: index + 1,
  displayfield,
}))
const options = [screen, board, lamp].filter((option) => option !== undefined)
const added = newRecord('Easel', 'valuefield')

// [3, added, 9] comes back as lamp, a stub for 9, then the unsaved record; known ones follow the
// order of the options, so [3, 1] gives screen first.
test.each([
  [2, false, [board]],
  [9, false, []],
  [added, false, [added]],
  [[3, 1], true, [screen, lamp]],
  [[3, added, 9], true, [lamp, { valuefield: 9 }, added]],
  [null, true, []],
])('the records of %j', (value, multiple, expected) => {
  expect(chosenRecords(value, options, 'valuefield', multiple)).toEqual(expected)
})

test('a search ignores letter case and accents', () => {
  expect(matches('Büro São Paulo', 'buro sao')).toBe(true)
  expect(matches('Buro', 'BÜ')).toBe(true)
  expect(matches(undefined, 'x')).toBe(false)
})
