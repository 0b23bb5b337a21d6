/*
 * Drives the statechart with fake timers and stubbed actors to check how long a room panel polls
 * in each of its two phases, and that polling again after a timeout picks up an answer that has
 * arrived since.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createActor, fromPromise } from 'xstate'
import { signInMachine, type LoginAnswer } from './signInMachine'

const registration = { authcode: 'a', hmac: 'b', hmac2: 'c', hmac3: 'd', dbtoken: 'demo' }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a room panel asks for a minute each whether it is registered and confirmed', async () => {
  const found = vi.fn<() => Promise<typeof registration | undefined>>(async () => undefined)
  const confirmed = vi.fn<() => Promise<LoginAnswer>>(async () => undefined)
  const panel = createActor(
    signInMachine.provide({
      actors: {
        checkForVerificationCode: fromPromise(async () => ({})),
        checkForSSO: fromPromise<string | null>(async () => null),
        transitionToTokenPage: fromPromise(async () => {}),
        checkpanelregistration: fromPromise(found),
        checkpanelconfirmation: fromPromise(confirmed),
        validateLogin: fromPromise(() => new Promise(() => {})),
      },
    }),
  ).start()
  const device = () => panel.getSnapshot().matches({ unauthenticated: { 'pre-login': 'device' } })
  const waits = () =>
    panel.getSnapshot().matches({ unauthenticated: { 'pre-login': { device: 'timeout' } } })

  panel.send({ type: 'SET_DEVICE_ID', deviceid: 'panel-1' })
  await vi.advanceTimersByTimeAsync(59_000)
  // The polls fall at 0, 3, … and 57 seconds, so 20 have run and the minute isn't over yet.
  expect(found).toHaveBeenCalledTimes(20)
  expect(device() && !waits()).toBe(true)
  await vi.advanceTimersByTimeAsync(2000)
  expect(waits()).toBe(true)

  found.mockResolvedValue(registration)
  panel.send({ type: 'START_POLL' })
  // The registration is found at once, and the confirmation then starts a minute of its own.
  await vi.advanceTimersByTimeAsync(61_000)
  expect(confirmed).toHaveBeenCalledTimes(20)
  expect(waits()).toBe(true)

  confirmed.mockResolvedValue('token')
  panel.send({ type: 'START_POLL' })
  await vi.advanceTimersByTimeAsync(0)
  // The `validateLogin` stub never settles, which holds the machine in this state.
  expect(panel.getSnapshot().value).toBe('validatingToken')
})
