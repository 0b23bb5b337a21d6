/*
 * Checks dayClock in both directions across zones and daylight saving changes: a row's minute must
 * give its instant, and that instant must read as the same minute. A skipped time has no such way
 * back, so it has a test of its own.
 */
import { expect, test } from 'vitest'
import { dayClock } from './dayClock'

test.each([
  ['an ordinary day', [2026, 5, 9], 'Asia/Kolkata', 570, '2026-06-09T04:00:00Z'],
  ['its end', [2026, 5, 9], 'Europe/London', 1440, '2026-06-09T23:00:00Z'],
  ['after the clocks went forward', [2026, 2, 29], 'Europe/London', 600, '2026-03-29T09:00:00Z'],
  ['before that', [2026, 2, 29], 'Europe/London', 30, '2026-03-29T00:30:00Z'],
  ['after they went back', [2026, 9, 25], 'Europe/Berlin', 600, '2026-10-25T09:00:00Z'],
  ['the first of two', [2026, 9, 25], 'Europe/Berlin', 150, '2026-10-25T00:30:00Z'],
  ['the evening before', [2026, 2, 8], 'America/New_York', -60, '2026-03-08T04:00:00Z'],
  // The device may skip an hour that this zone has.
  ['while Berlin skips it', [2026, 2, 29], 'America/New_York', 150, '2026-03-29T06:30:00Z'],
] as const)('%s', (_, [year, month, date], zone, minute, instant) => {
  const clock = dayClock(new Date(year, month, date, 12), zone)
  // toISOString writes milliseconds, which the rows leave out.
  expect(clock.instantAt(minute).toISOString()).toBe(instant.replace('Z', '.000Z'))
  expect(clock.minuteOf(new Date(instant))).toBe(minute)
})

test('a time that the zone skips is the one after', () => {
  const clock = dayClock(new Date(2026, 2, 29), 'Europe/Berlin')
  // Minute 150 is 2:30, which Berlin skips; the offset from before the change gives 01:30 UTC,
  // which reads as 3:30 there.
  expect(clock.instantAt(150).toISOString()).toBe('2026-03-29T01:30:00.000Z')
})
