/*
 * Runs timeOnDay for four times around one day: the evening before, the morning, the closing
 * midnight and an hour past it.
 */
import { expect, test } from 'vitest'
import { setDateFormatLocale } from '@/core/dates/formatTime'
import { timeOnDay } from './timeOnDay'

test('says of which day a time is, when it is another', () => {
  setDateFormatLocale('en-GB')
  const t = (key: string) => (key.endsWith('.t') ? 'HH:mm' : 'd MMM')
  // Summer time begins on that day in Berlin.
  const said = [
    new Date(2026, 2, 28, 22),
    new Date(2026, 2, 29, 9, 30),
    new Date(2026, 2, 30),
    new Date(2026, 2, 30, 1),
  ].map((date) => timeOnDay(date, new Date(2026, 2, 29), t))
  // Midnight on the 30th still closes the 29th and so has no date.
  expect(said).toEqual(['28\u00A0Mar,\u00A022:00', '09:30', '00:00', '30\u00A0Mar,\u00A001:00'])
})
