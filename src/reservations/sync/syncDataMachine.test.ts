/*
 * Runs the machine on fake timers with pulls that the tests answer or fail by hand. `start`
 * returns the actor, the pulls requested so far and a log of what the machine did, so a test can
 * check both the order of the steps and the moment of the next request. After an answer or failure
 * the pending promise callbacks must run before anything is checked, which `answer` and `fail` see
 * to themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createActor, fromPromise } from 'xstate'
import type { PulledChanges } from '@/core/endpoints/pulls'
import { syncDataMachine } from './syncDataMachine'

/**
 * An answer without changes; tests override single fields.
 */
const nothing = {
  serverTime: '/Date(5)/',
  transDate: '/Date(5)/',
  user: false,
  location: false,
  reservations: false,
  notifications: [],
}

beforeEach(() => {
  vi.useFakeTimers()
})

afterEach(() => {
  vi.useRealTimers()
})

/** Pulls wait until the test answers them. */
function start() {
  const pulls: {
    accelerator: boolean
    fromdate: string
    answer: (changes?: Partial<PulledChanges>) => Promise<unknown>
    fail: (error?: unknown) => Promise<unknown>
  }[] = []
  const done: string[] = []
  // Advancing by 0 ms lets promise callbacks run without bringing the next pull closer.
  const settle = () => vi.advanceTimersByTimeAsync(0)
  const actor = createActor(
    syncDataMachine.provide({
      actors: {
        loadSyncData: fromPromise(
          ({ input: { accelerator, transDate: fromdate } }) =>
            new Promise<PulledChanges>((resolve, reject) => {
              const answer = (changes = {}) => (resolve({ ...nothing, ...changes }), settle())
              const fail = (error: unknown = new Error('down')) => (reject(error), settle())
              pulls.push({ accelerator, fromdate, answer, fail })
            }),
        ),
        syncUserData: fromPromise(async (): Promise<void> => {
          // The reload is logged and then fails, so that the tests also show the location reload
          // following a failed one.
          done.push('user')
          throw new Error('These settings did not arrive')
        }),
        syncLocationData: fromPromise(async () => {
          done.push('location')
        }),
      },
      actions: {
        syncAgendaTimer: ({ context }) => void done.push(`answer ${context.accelerator}`),
        notifyLoadSyncDataHasFailed: ({ context }) => void done.push(String(context.error)),
      },
    }),
    { input: { transDate: '/Date(1)/' } },
  ).start()
  return { actor, pulls, done }
}

test('each answer is followed up in order, even after a failure, and then comes the next pull', async () => {
  const { actor, pulls, done } = start()
  actor.send({ type: 'ACTIVATE_SYNC' })
  await pulls[0]?.answer({ user: true, location: true })
  expect(done).toEqual(['answer false', 'user', 'location'])
  await vi.advanceTimersByTimeAsync(2999)
  expect(pulls).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  // The second pull asks from the timestamp that the first answer brought.
  expect(pulls.map(({ fromdate }) => fromdate)).toEqual(['/Date(1)/', '/Date(5)/'])
})

test('a wanted pull starts at once, or after the one under way, whose answer may lack the change', async () => {
  const { actor, pulls, done } = start()
  const want = () => actor.send({ type: 'PENDING_RESERVATION_CHANGE' })
  // While inactive, the machine ignores this event and doesn't remember it.
  want()
  expect(pulls).toHaveLength(0)
  actor.send({ type: 'ACTIVATE_SYNC' })
  // Two requests during one pull lead to a single extra pull.
  want()
  want()
  await pulls[0]?.answer({ location: true })
  expect(pulls.map(({ accelerator }) => accelerator)).toEqual([false, true])
  await pulls[1]?.answer()
  // The wish was used up by the second pull, so the third has to wait for the delay.
  expect(pulls).toHaveLength(2)
  // Between pulls there is nothing to wait for, so this one starts at once.
  want()
  await pulls[2]?.fail()
  await vi.advanceTimersByTimeAsync(3000)
  await pulls[3]?.answer()
  expect(done).toEqual([
    'answer false',
    'location',
    'answer true',
    // `accelerator` stays set until a pull succeeds.
    'answer true',
  ])
})

test('an answer that comes after the end is ignored', async () => {
  const { actor, pulls, done } = start()
  actor.send({ type: 'ACTIVATE_SYNC' })
  // Leaving the loading state stops the pull's actor, so its late result no longer reaches the
  // machine.
  actor.send({ type: 'DEACTIVATE_SYNC' })
  await pulls[0]?.answer()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(done).toEqual([])
  expect(pulls).toHaveLength(1)
})

test('ten failures in a row are told with the last reason, and a retry counts anew', async () => {
  const { actor, pulls, done } = start()
  async function failTimes(count: number) {
    // Counts down, so the last failure of a series is always `reason 1`.
    for (let left = count; left; left--) {
      await pulls.at(-1)?.fail({ toString: () => `reason ${left}` })
      await vi.advanceTimersByTimeAsync(3000)
    }
  }
  actor.send({ type: 'ACTIVATE_SYNC' })
  // Nine failures stay below the limit, and the answer after them sets the count back to 0.
  await failTimes(9)
  await pulls.at(-1)?.answer()
  await vi.advanceTimersByTimeAsync(3000)
  expect(done).toEqual(['answer false'])

  await failTimes(10)
  expect(done.slice(1)).toEqual(['reason 1'])
  const count = pulls.length
  await vi.advanceTimersByTimeAsync(10_000)
  // After the notification polling rests until `RETRY` or a new start.
  expect(pulls).toHaveLength(count)

  actor.send({ type: 'RETRY' })
  await failTimes(9)
  expect(done).toHaveLength(2)
  await failTimes(1)
  expect(done).toHaveLength(3)
})
