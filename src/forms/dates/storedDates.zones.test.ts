import { expect, test } from 'vitest'
import { parseDate } from './parseDate'
import { localDayToUtc, utcDayToLocal } from './calendar/utcDay'

function clock(date: Date | null) {
  return (
    date && [
      date.getFullYear(),
      date.getMonth() + 1,
      date.getDate(),
      date.getHours(),
      date.getMinutes(),
    ]
  )
}

test.each([
  ['2025-05-06T09:00:00Z', [2025, 5, 6, 9, 0]],
  // The nights in which the clocks of Berlin and New York change.
  ['2025-03-30T00:30:00Z', [2025, 3, 30, 0, 30]],
  ['2025-03-30T05:00:00Z', [2025, 3, 30, 5, 0]],
  ['2025-10-26T01:30:00Z', [2025, 10, 26, 1, 30]],
  ['2025-11-02T00:30:00Z', [2025, 11, 2, 0, 30]],
])('%s shows its own clock on any device', (text, expected) => {
  expect(clock(parseDate(text, { ignoreTimeZone: false }))).toEqual(expected)
  expect(parseDate(text)).toEqual(new Date(text))
})

test('what is no text, or no date', () => {
  const date = new Date(2025, 4, 6)
  expect(parseDate(null)).toBeNull()
  expect(parseDate('')).toBeNull()
  expect(parseDate(date)).toBeNull()
  const copy = parseDate(date, { isReturnDateWhenDateIsNotIso: true })
  expect(copy).toEqual(date)
  expect(copy).not.toBe(date)
  expect(parseDate('not a date')?.getTime()).toBeNaN()
})

test('a UTC day is the same day on every device, also when clocks change', () => {
  for (let day = 1; day <= 365; day++) {
    const utc = new Date(Date.UTC(2025, 0, day))
    const local = utcDayToLocal(utc)
    expect([local.getMonth(), local.getDate()]).toEqual([utc.getUTCMonth(), utc.getUTCDate()])
    expect(localDayToUtc(local)).toEqual(utc)
  }
})
