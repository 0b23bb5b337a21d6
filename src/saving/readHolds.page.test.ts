import { expect, test } from 'vitest'
import { convertDateToASPNET } from '@/core/dates/dates'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { serve } from '@/core/testing'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { readHolds } from './readHolds'

test('a place is free only when there is also time to clean it up, each by its own measure', async () => {
  useLocationInfoStore().updateCache([
    { id: 1, name: 'Hall', cleanupTime: 30 },
    { id: 2, name: 'Booth' },
  ])
  const at = (hours: number, minutes = 0) => new Date(2026, 5, 9, hours, minutes)
  const next = {
    reservationid: '7',
    occurrenceprepstart: convertDateToASPNET(at(10, 15)),
    occurrencecleanupend: convertDateToASPNET(at(11)),
  }
  const asked = serve('GetReservationTimesByLocationIds', [
    { ...next, locationid: 1 },
    { ...next, locationid: 2 },
  ])
  const reservation = toTrackedReservation({ startdate: at(9), enddate: at(10) })
  const holds = await readHolds(reservation, [1, 2])
  expect(holds.map(({ locationid }) => locationid)).toEqual([1])

  // A wider range is requested only if a place needs more than the default margin.
  useLocationInfoStore().updateCache([{ id: 3, name: 'Kitchen', cleanupTime: 90 }])
  await readHolds(reservation, [3])
  expect(asked).toHaveLength(3)
  expect(asked[2]?.body).toMatchObject({ endDate: convertDateToASPNET(at(11, 30)) })
})
