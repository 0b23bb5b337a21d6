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
  { count: 3, letters: '.mmmmm.', sent: [2, 3, 4, 5, 6] },
  { count: 2, letters: '.my.y.y', sent: [2, 3, 5, 7] },
  { count: 7, letters: 'n.....y', sent: [1, 2, 3, 4, 5, 6, 7] },
])('$count days a week of $letters come back as chosen', ({ count, letters, sent }) => {
  const chosen = { count, days: week(letters) }
  const { workperiods, daysToBook, kept } = toWorkPeriods(chosen)
  expect(workperiods.map(({ dayofweek }) => dayofweek)).toEqual(sent)
  expect(daysToBook).toBe(count)
  expect(fromWorkPeriods(workperiods, kept)).toMatchObject(chosen)
})

test('without a count, the chosen days are the days a week', () => {
  expect(toWorkPeriods({ count: 0, days: week('n.y.y..') })).toMatchObject({
    workperiods: [{ dayofweek: 1 }, { dayofweek: 3 }, { dayofweek: 5 }],
    daysToBook: 2,
    kept: null,
  })
})

test('stored open days are sent before other open days', () => {
  const stored = fromWorkPeriods([{ dayofweek: 3 }, { dayofweek: 5 }])
  const { workperiods } = toWorkPeriods({ ...stored, count: 3 })
  expect(workperiods.map(({ dayofweek }) => dayofweek)).toEqual([2, 3, 5])
})

test('a kept count lapses when the list was changed elsewhere', () => {
  expect(fromWorkPeriods([{}, {}, {}, {}], { count: 2, entries: 3 }).count).toBe(4)
})

test('every entry that isn’t "no" counts, whatever its day', () => {
  const periods = [{}, { dayofweek: 2 }, { dayofweek: 2, selected: true }, { selected: false }]
  expect(fromWorkPeriods(periods).count).toBe(3)
})
