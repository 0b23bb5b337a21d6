/*
 * Exercises the conversions between a server text, a `Date` whose local fields hold a wall clock,
 * and a true instant. The first tests go from text to `Date` and back; the later ones go between
 * instants and the clock of a named zone, up to a whole reservation. Expected wall clocks are
 * built from local fields, expected instants from texts that end in Z.
 */
import { expect, test } from 'vitest'
import { MIN_DATE } from '../codes'
import {
  instantInZone,
  adjustReservationToTimezone,
  convertASPNETtoDate,
  convertDateToASPNET,
  parseServerDate,
  toServerIsoString,
  toZoneWallClock,
  zonedWallClockToUtc,
} from './dates'

/** The local fields of a date, which are what the screen shows. */
function reading(date: Date): string {
  const [year, ...rest] = [
    date.getFullYear(),
    date.getMonth() + 1,
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
  ].map((part) => String(part).padStart(2, '0'))
  return `${year}-${rest[0]}-${rest[1]} ${rest[2]}:${rest[3]}`
}

test('a wall clock survives the way to the server and back, whatever the device is up to', () => {
  // Early hours of the days on which clocks change in Berlin and New York, and an ordinary one.
  for (const day of ['2024-03-01', '2024-03-10', '2024-03-31', '2024-10-27', '2024-11-03']) {
    // No time lies between 02:00 and 03:00, which both cities skip in spring: on a device there,
    // local fields couldn't show it.
    for (const time of ['00:30', '01:30', '04:30', '09:00', '23:45']) {
      const iso = `${day}T${time}:00.000Z`
      const wire = `/Date(${Date.parse(iso)})/`
      for (const date of [parseServerDate(iso), convertASPNETtoDate(wire)]) {
        expect(reading(date)).toBe(`${day} ${time}`)
        expect(toServerIsoString(date)).toBe(iso)
        expect(convertDateToASPNET(date)).toBe(wire)
      }
    }
  }
})

test('with the utc flag a date stands for its instant', () => {
  const instant = new Date('2024-06-01T07:00:00Z')
  expect(convertDateToASPNET(instant, true)).toBe(`/Date(${instant.getTime()})/`)
  // The +0100 is ignored, because the number before it already gives the instant.
  expect(convertASPNETtoDate(`/Date(${instant.getTime()}+0100)/`, true)).toEqual(instant)
  expect(parseServerDate(toServerIsoString(instant, true), true)).toEqual(instant)
})

// In the last row, local noon on 4 February is past the limit of 3 February, so its local fields
// are written as UTC.
test.each([
  ['a wire text stays', '/Date(123)/', '/Date(123)/'],
  ['an empty text', '', '/Date(0)/'],
  ['nothing', null, '/Date(0)/'],
  ['an unreadable text', 'soon', '/Date(0)/'],
  ['an invalid date', new Date(Number.NaN), '/Date(0)/'],
  ['a date in the first days of 1970', new Date(1970, 0, 1), '/Date(0)/'],
  ['one soon after', new Date(1970, 1, 4, 12), `/Date(${Date.UTC(1970, 1, 4, 12)})/`],
])('%s', (_name, value, wire) => {
  expect(convertDateToASPNET(value)).toBe(wire)
})

test('a time before 1970 is read as well', () => {
  // The minus sign must be kept: 86,400,000 ms is one day before the epoch.
  expect(reading(convertASPNETtoDate('/Date(-86400000)/'))).toBe('1969-12-31 00:00')
})

test('the empty date keeps its exact text, as an instant and as a wall clock', () => {
  expect(toServerIsoString(new Date(MIN_DATE))).toBe(MIN_DATE)
  expect(toServerIsoString(new Date(MIN_DATE), true)).toBe(MIN_DATE)
  // As a wall clock, the date needs its year 1 restored, since the `Date` constructor would make
  // it 1901.
  expect(toServerIsoString(parseServerDate(MIN_DATE))).toBe(MIN_DATE)
})

// In London on 27 October, 01:30 fits both 00:30Z and 01:30Z, and the earlier wins. For 02:00, the
// candidate 01:00Z reads 01:00 and drops out, leaving 02:00Z.
test.each([
  ['an ordinary day', 'Asia/Tokyo', [2024, 5, 2, 7, 30], '2024-06-01T22:30:00Z'],
  ['a zone with odd minutes', 'Asia/Kathmandu', [2024, 5, 2, 7, 30], '2024-06-02T01:45:00Z'],
  ['a day apart', 'Pacific/Kiritimati', [2024, 5, 2, 7, 30], '2024-06-01T17:30:00Z'],
  ['the first of two', 'Europe/London', [2024, 9, 27, 1, 30], '2024-10-27T00:30:00Z'],
  ['just after the change', 'Europe/London', [2024, 9, 27, 2, 0], '2024-10-27T02:00:00Z'],
] as const)('finds the instant of a reading: %s', (_name, zone, [y, mo, d, h, mi], instant) => {
  const wallClock = new Date(y, mo, d, h, mi)
  expect(zonedWallClockToUtc(wallClock, zone)).toEqual(new Date(instant))
  expect(toZoneWallClock(new Date(instant), zone)).toEqual(wallClock)
})

test('a reading that the zone skips comes back unchanged, or as the moment of the jump', () => {
  // That night London goes from 01:00 to 02:00.
  const skipped = new Date(2024, 2, 31, 1, 30)
  // Neither offset fits: 00:30Z reads 00:30 and 01:30Z reads 02:30. `toBe` demands the same object
  // back.
  expect(zonedWallClockToUtc(skipped, 'Europe/London')).toBe(skipped)
  // Beirut has no midnight on that day.
  expect(instantInZone(new Date(2024, 2, 31), 'Asia/Beirut')).toEqual(new Date('2024-03-30T22:00Z'))
  // The day before has a midnight, so the ordinary conversion finds it at two hours' offset.
  expect(instantInZone(new Date(2024, 2, 30), 'Asia/Beirut')).toEqual(new Date('2024-03-29T22:00Z'))
})

test('a reservation shows the clock of its zone and keeps its instants', () => {
  const start = new Date('2024-06-01T22:30:45Z')
  const series = new Date(MIN_DATE)
  const reservation = adjustReservationToTimezone(
    {
      startdate: start,
      enddate: new Date('2024-06-01T23:30:00Z'),
      earliestcheckin: null,
      occurrencedate: series,
      orders: [{ servingtimedate: start }, { servingtimedate: null }],
      reservationrecurrence: { endby: start },
    },
    'Asia/Tokyo',
  )
  const wallClock = new Date(2024, 5, 2, 7, 30)
  // Wall clocks lose the 45 seconds, as zones are read to the minute; the instants keep them. The
  // empty occurrence date is copied but not converted.
  expect(reservation).toMatchObject({
    startdate: wallClock,
    utcstartdate: start,
    enddate: new Date(2024, 5, 2, 8, 30),
    earliestcheckin: null,
    occurrencedate: series,
    utcoccurrencedate: series,
    orders: [{ servingtimedate: wallClock, utcservingtimedate: start }, {}],
    reservationrecurrence: { endby: wallClock, utcendby: start },
  })
})
