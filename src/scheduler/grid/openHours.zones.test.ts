import { expect, test } from 'vitest'
import { dayClock } from './dayClock'
import { closedHours, openHours } from './openHours'

/** A Tuesday. */
const day = new Date(2026, 5, 9)
const ground = {
  day,
  clock: dayClock(day, 'Europe/London'),
  startofday: '08:00:00',
  endofday: '17:00:00',
  zoneOf: (code?: string) => code || 'Europe/London',
}

function place(StartOfDay: string, EndOfDay: string, more: object = {}) {
  const settings = Object.entries({ StartOfDay, EndOfDay, ...more })
  return { settings: settings.map(([id, value]) => ({ id, value: String(value) })) }
}

test.each([
  [
    'the usual hours',
    {},
    [
      [0, 480],
      [1020, 1440],
    ],
  ],
  ['over night', place('22:00:00', '06:00:00'), [[360, 1320]]],
  ['not on Tuesdays', place('08:00:00', '17:00:00', { WorkingDays: 127 - 4 }), [[0, 1440]]],
  ['the night that began on Monday', place('22:00', '06:00', { WorkingDays: 2 }), [[360, 1440]]],
  ['in New York', place('08:00', '20:00', { TimeZone: 'America/New_York' }), [[60, 780]]],
  ['always', place('00:00', '00:00'), []],
])('%s', (_, given, closed) => {
  expect(closedHours(ground)(given)).toEqual(closed)
})

test('hours in which no place is open can be left out', () => {
  const early = place('07:30:00', '16:00:00')
  expect(openHours([{}, early], ground)).toEqual([450, 1020])
  expect(openHours([early, place('22:00', '06:00')], ground)).toEqual([0, 1440])
  expect(openHours([], ground)).toEqual([0, 1440])
})
