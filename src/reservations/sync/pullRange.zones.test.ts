/*
 * Checks the day count between a response's timestamp and the last day shown.
 */
import { expect, test } from 'vitest'
import { pullRange } from './pullRange'

function stampAt(hours: number) {
  return `/Date(${new Date(2026, 5, 9, hours).getTime()})/`
}

test('the range reaches from the last answer to the last day on screen', () => {
  const lastDays = [2, 9, 15].map((day) => new Date(2026, 5, day))
  // From 9 June, the 15th is 6 days on, plus 1; an earlier day still gives 1.
  expect(lastDays.map((day) => pullRange(stampAt(12), day))).toEqual([1, 1, 7])
})

test('tomorrow is within it at every hour of the day', () => {
  for (let hours = 0; hours < 24; hours++)
    expect(pullRange(stampAt(hours), new Date(2026, 5, 10))).toBeGreaterThanOrEqual(2)
})
