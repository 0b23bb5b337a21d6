/*
 * Fills the location and service caches with known times, then checks the required and the
 * resulting minutes for a reservation without places and for one with several.
 */
import { expect, test } from 'vitest'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import type { Service } from '@/core/records/reservations/service'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import { getMaxPreparationTime, getMinCleanupTime, getMinPreparationTime } from './preparationTimes'

test('preparation and clean-up take as long as the slowest place or service needs', async () => {
  useLocationInfoStore().updateCache([
    { id: 1, name: 'Hall', preparationTime: 10, cleanupTime: 5 },
    { id: 2, name: 'Kitchen', preparationTime: 25 },
  ])
  useServiceInfoStore().updateCache([{ id: 9, name: 'Banquet', cleanupTime: 40 } as Service])
  const dates = { startdate: new Date(), enddate: new Date() }
  const bare = toTrackedReservation({ ...dates, custompreparationtime: 20 })
  // Nothing is required without places or services, so the reservation's own 20 minutes decide.
  expect(await getMinPreparationTime(bare)).toBe(0)
  expect(await getMaxPreparationTime(bare)).toBe(20)

  const full = toTrackedReservation({ ...dates, locations: [1, 2], services: [9] })
  // The longest time counts, not the sum: 10 and 25 give 25. A record without the field, such as
  // the banquet here, counts as 0.
  expect(await getMaxPreparationTime(full)).toBe(25)
  expect(await getMinCleanupTime(full)).toBe(40)
})
