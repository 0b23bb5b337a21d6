/*
 * Runs the stores of places and services against stubbed answers, following a record from its
 * request to the cache and the views that watch it. The stubs fail first where a retry is tested,
 * and the recorded requests show when a read was answered from the cache. The last test uses the
 * demo data, because it needs real chains of parents.
 */
import { expect, test } from 'vitest'
import { computed } from 'vue'
import { serve, serveDemo } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useLocationInfoStore } from './locationInfoStore'
import { useServiceInfoStore } from './serviceInfoStore'

const LOCATIONS = 'GetLocations'

test('whoever shows a place is told when its record arrives', async () => {
  serve(LOCATIONS, [{ id: 7, name: 'Room 7' }])
  const places = useLocationInfoStore()
  // Evaluated once before the load, so the later change proves that the cached lookup is reactive.
  const name = computed(() => places.getCachedLocation(7)?.name)
  expect(name.value).toBeUndefined()
  await places.loadById('7')
  expect(name.value).toBe('Room 7')
})

test('reads are shared, and a failed one can be tried again', async () => {
  const requests = serve(LOCATIONS, 503, [{ id: 7, name: 'Room 7' }])
  const places = useLocationInfoStore()
  // The number 7 and the text '7' must mean the same place, so both calls wait for one request and
  // fail together with its 503.
  const reads = [places.loadById(7), places.loadById('7')]
  expect((await Promise.allSettled(reads)).map(({ status }) => status)).toEqual([
    'rejected',
    'rejected',
  ])
  expect(requests).toHaveLength(1)
  expect(await places.loadById(7)).toMatchObject({ id: 7 })
  await places.loadById(7)
  // One failed request plus one successful retry make two; the last `loadById(7)` came from the
  // cache.
  expect(requests).toHaveLength(2)

  serve('LoadGroupsList', 503, [{ id: 3, name: 'Floor 3' }])
  await expect(places.getLocationsGroupsList()).rejects.toBeDefined()
  await places.getLocationsGroupsList()
  // Groups are found through the fallback on `groupsById`, and `readGroups` gives them their empty
  // `fieldsValues`.
  expect(places.getCachedLocation(3)).toMatchObject({ name: 'Floor 3', fieldsValues: {} })

  serve('locationfieldsettingandrestype', 503, { view: [{ id: 7, n: 'Room 7', t: 1, o: 1 }] })
  await expect(places.loadFastLocations()).rejects.toBeDefined()
  expect(places.getCachedFastLocations()).toBeNull()
  expect(await places.loadFastLocations()).toHaveLength(1)
})

test('an answer that comes after a reset is not kept', async () => {
  serve(LOCATIONS, [{ id: 7, name: 'Room 7' }])
  serve('GetAllServices', [{ id: 1, name: 'Catering' }])
  const places = useLocationInfoStore()
  const services = useServiceInfoStore()
  // Both reads must start before the resets and be awaited after them; otherwise no answer would
  // be late.
  const late = Promise.all([places.loadById(7), services.getServices()])
  places.resetCache()
  services.resetCache()
  await late
  expect(places.getCachedLocation(7)).toBeNull()
  expect(services.updateCache()).toEqual({})
})

test('a place is followed by what it lies in; unknown places are left out', async () => {
  await serveDemo()
  await signInToDemo()
  const places = useLocationInfoStore()
  const desk = (await places.loadFastLocations()).find(({ pids }) => pids.length > 1)
  const [first, parent] = await places.loadAllParents(desk?.id ?? 0)
  // The desk is repeated before each parent's chain, so the second entry belongs to its first
  // `pids` value.
  expect([first?.id, parent?.id]).toEqual([desk?.id, desk?.pids[0]])

  // The parent 1_000_002 is unknown and yields an empty chain, which is dropped, leaving the place
  // alone.
  places.updateCache([{ id: 1_000_001, name: 'Lost', pids: [1_000_002] }])
  expect(await places.loadAllParents(1_000_001)).toHaveLength(1)
  expect(await places.loadAllParents(1_000_003)).toEqual([])
})
