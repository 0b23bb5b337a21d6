import { expect, test } from 'vitest'
import { MIN_DATE } from '@/core/codes'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { resetReservationToTimezone } from './resetReservationToTimezone'

test('a copy shows the zone’s clocks, and a whole series keeps its empty date', () => {
  const given = toTrackedReservation({
    startdate: new Date(2026, 5, 1, 3),
    enddate: new Date(2026, 5, 1, 4),
    utcstartdate: new Date('2026-06-01T08:00:30Z'),
    utcenddate: new Date('2026-06-01T09:00:00Z'),
    occurrencedate: new Date(MIN_DATE),
    utcoccurrencedate: new Date(MIN_DATE),
    timezone: 'W. Europe Standard Time',
  })
  const shown = resetReservationToTimezone(given, 'Europe/Berlin')
  expect(shown).toMatchObject({
    startdate: new Date(2026, 5, 1, 10),
    enddate: new Date(2026, 5, 1, 11),
    occurrencedate: new Date(MIN_DATE),
    utcstartdate: given.utcstartdate,
  })
  expect(resetReservationToTimezone(shown, 'Asia/Kolkata').startdate).toEqual(
    new Date(2026, 5, 1, 13, 30),
  )
  expect(given.startdate).toEqual(new Date(2026, 5, 1, 3))
})
