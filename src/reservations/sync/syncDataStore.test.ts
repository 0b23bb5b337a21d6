/*
 * Tests the store together with the real machine and the stores it updates, against served
 * answers. The first test follows an answer to the clock, settings and statuses. The others cover
 * pages that overlap in their use of the store, and the difference between being offline and a
 * failing server.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { convertASPNETtoDate } from '@/core/dates/dates'
import { serve, serveDemo } from '@/core/testing'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useSyncDataStore } from './syncDataStore'
import { useUserstatusStore } from '@/people/userstatusStore'

const changes = {
  serverTime: '/Date(1780999200000)/',
  transDate: '/Date(1780999200000)/',
  user: false,
  location: false,
  reservations: false,
  notifications: [],
}

beforeEach(async () => {
  await serveDemo()
  await signInToDemo()
})
afterEach(() => vi.restoreAllMocks())

test('an answer sets the clock, and what it tells of is read again', async () => {
  const today = new Date()
  // Reads the statuses once beforehand, so that the answer has something to make stale.
  await useUserstatusStore().getUserStatus(today, today)
  const settings = serve('usermobilesettings', { view: [{}] })
  const statuses = serve('getuserstatus', [])
  // The first pull tells of user changes, the second of reservations.
  serve('Pull', { ...changes, user: true }, { ...changes, reservations: true })
  const sync = useSyncDataStore()
  sync.activateDataSync()
  const time = convertASPNETtoDate(changes.serverTime)
  await expect.poll(() => useServerClockStore().now).toEqual(time)
  await expect.poll(() => [settings.length, statuses.length]).toEqual([1, 1])
  // The first answer had no changed reservations, so this must still be unset although the clock
  // has moved.
  expect(sync.reservationsUpdated).toBeUndefined()

  sync.syncNow()
  await expect.poll(() => sync.reservationsUpdated).toEqual(time)
})

test('a page that leaves does not stop the pulls of the one that has arrived', async () => {
  serve('Pull', changes)
  const sync = useSyncDataStore()
  // The arriving page activates before the leaving one deactivates. Two activations therefore need
  // two deactivations before polling ends.
  sync.activateDataSync()
  sync.activateDataSync()
  sync.deactivateDataSync()
  expect(sync.state.matches('inactive')).toBe(false)
  sync.deactivateDataSync()
  expect(sync.state.matches('inactive')).toBe(true)
  expect(useOperationHandlerStore().isError).toBe(false)
})

test('being offline is no failure to decide about, and what one does oneself is pulled after giving up', async () => {
  // Just the timeouts are faked, as the delay between pulls runs on them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const connection = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const pulls = serve('Pull', 503)
  const sync = useSyncDataStore()
  const operations = useOperationHandlerStore()
  // Lets one delay between pulls pass, then tells how many requests there have been.
  async function pause() {
    await vi.advanceTimersByTimeAsync(3000)
    return pulls.length
  }
  sync.activateDataSync()
  // More than 12 pulls is well past the ten failures that would bring up the error if these
  // counted.
  await expect.poll(pause).toBeGreaterThan(12)
  expect(operations.isError).toBe(false)

  connection.mockReturnValue(true)
  // `pause` moves the time on at each attempt. Its count is above 0 by now, so the result is
  // `isError`.
  await expect.poll(async () => (await pause()) && operations.isError).toBe(true)
  // The second button cancels, which stops the polling.
  operations.error?.buttons[1]?.action?.()
  const count = pulls.length
  sync.syncNow()
  // One's own change still leads to a pull after that, without a new activation.
  await expect.poll(() => pulls.length).toBe(count + 1)
})
