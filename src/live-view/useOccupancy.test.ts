/*
 * Follows one occupancy read through loading, a failure, ageing and a change of floor, while a
 * faked clock moves on. The steps build on each other: each expected list depends on the minutes
 * passed since the last good answer. `undefined` stands for unknown, as opposed to an empty list.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { convertDateToASPNET } from '@/core/dates/dates'
import { serve } from '@/core/testing'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useOccupancy } from './useOccupancy'

const MINUTE = 60_000
const TIMES = 'GetReservationTimesByLocationIds'
/**
 * Stands in for a component, so that the watchers end with the test.
 */
const scope = effectScope()
afterEach(() => scope.stop())

/** A reservation at a place, by its minutes from now. */
const hold = (locationid: number, from: number, to: number) => ({
  locationid,
  reservationid: 'same',
  occurrenceprepstart: convertDateToASPNET(new Date(Date.now() + from * MINUTE), true),
  occurrencecleanupend: convertDateToASPNET(new Date(Date.now() + to * MINUTE), true),
})

test('what is taken is known for the shown floor alone, and nothing is free on old news', async () => {
  // Timeouts stay real, because `expect.poll` needs them to retry.
  vi.useFakeTimers({ now: Date.now(), toFake: ['Date', 'setInterval', 'clearInterval'] })
  serve('LoadGroupsList', [
    { id: 20, name: 'Zone with a free desk' },
    { id: 21, name: 'Full zone' },
  ])
  await useLocationInfoStore().getLocationsGroupsList()
  const items = [1, 2, 3, 4, 20, 21].map((locationid) => ({ locationid, xcenter: 1, ycenter: 1 }))
  serve('LoadByFloorplanId', { items, fields: [] })
  // Zone 20 still has a free place, so of the two zones only 21 counts as taken.
  serve('floorplanladderavailability', [20])
  // One meeting in two rooms; a third room is taken soon, a fourth no more.
  const times = serve(TIMES, [hold(1, -9, 9), hold(2, -9, 2), hold(3, 3, 9), hold(4, -9, -1)], 503)
  const floor = ref<number>()
  const occupancy = scope.run(() => useOccupancy(() => floor.value))
  const taken = () => occupancy?.taken.value?.map(({ locationid }) => locationid)

  expect(taken()).toBeUndefined()
  floor.value = 5
  await expect.poll(taken).toEqual([1, 2, 21])
  // The zones 20 and 21 are left out here, as their state comes from the other endpoint.
  expect(times[0]?.body).toMatchObject({ locationIds: [1, 2, 3, 4], timezone: 'UTC' })

  await occupancy?.reload()
  expect(occupancy?.hasFailed.value).toBe(true)
  // As the clock ticks, the last response still covers the next few minutes.
  vi.advanceTimersByTime(4 * MINUTE)
  expect(useServerClockStore().utcnow.getTime()).toBeGreaterThan(Date.now() - MINUTE)
  // Four minutes on, room 2 has been free since minute 2 and room 3 taken since minute 3.
  expect(taken()).toEqual([1, 3, 21])
  vi.advanceTimersByTime(2 * MINUTE)
  // Six minutes after the last good answer, it is too old to tell what is free.
  expect(taken()).toBeUndefined()

  serve(TIMES, [])
  await occupancy?.reload()
  expect(taken()).toEqual([21])
  // The answer for floor 5 must not pass for floor 6, even before the new one has loaded.
  floor.value = 6
  expect(taken()).toBeUndefined()
})
