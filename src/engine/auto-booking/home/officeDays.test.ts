import { expect, test } from 'vitest'
import { fromWorkPeriods, toWorkPeriods } from './officeDays'

/** A letter a day, from Sunday: yes, no, open, or open in the morning. */
function week(letters: string) {
  const periods = Array.from(letters, (letter, index) => ({
    dayofweek: index + 1,
    selected: { y: true, n: false }[letter] ?? null,
    type: letter === 'm' ? 1 : 3,
  }))
  return fromWorkPeriods(periods).days
}

test.each([
  { count: 2, letters: '.......', sent: [2, 3] },
  { count: 2, letters: 'n...myn', sent: [1, 5, 6, 7] },
  { count: 2, letters: '.my.y.y', sent: [3, 5] },
  { count: 7, letters: 'n.....y', sent: [1, 2, 3, 4, 5, 6, 7, undefined] },
  { count: 0, letters: '.y.....', sent: [] },
])('$count days a week of $letters come back as chosen', ({ count, letters, sent }) => {
  const chosen = { count, days: week(letters) }
  const { workperiods, surplus } = toWorkPeriods(chosen)
  expect(workperiods.map(({ dayofweek }) => dayofweek)).toEqual(sent)
  expect(fromWorkPeriods(workperiods, surplus)).toEqual(chosen)
})

test('every entry that isn’t "no" counts, whatever its day', () => {
  const periods = [{}, { dayofweek: 2 }, { dayofweek: 2, selected: true }, { selected: false }]
  expect(fromWorkPeriods(periods).count).toBe(3)
})
