/*
 * Runs the state machine without a page or a server, with its two loads replaced by promises that
 * the tests control. `start` hands out the actor, the floor requests made so far and a way to wait
 * for a state. A test waits until a request appears in `floors` before settling it, since the
 * machine asks for a floor only after the preparation.
 */
import { expect, test, vi } from 'vitest'
import { createActor, fromPromise, waitFor } from 'xstate'
import type { FloorPlan } from '@/core/records/places/floorPlan'
import { liveViewMachine, type Choice } from './liveViewMachine'

const planOf = (id: number): FloorPlan => ({
  items: [],
  fields: [{ fieldname: 'of', value: `${id}` }],
})

/** Each floor request stays pending in `floors` until the test settles it. */
function start(prepare: () => Promise<Choice>) {
  // Keyed by floor, so a second request for the same floor replaces the first.
  const floors = new Map<number, { answer: () => void; fail: () => void }>()
  const actor = createActor(
    liveViewMachine.provide({
      actors: {
        prepare: fromPromise(prepare),
        loadFloor: fromPromise(
          ({ input }) =>
            new Promise((resolve, reject) =>
              floors.set(input, {
                answer: () => resolve(planOf(input)),
                fail: () => reject(new Error('No connection')),
              }),
            ),
        ),
      },
    }),
  ).start()
  const reaches = (state: 'floor' | 'floorFailed' | 'world') =>
    waitFor(actor, (snapshot) => snapshot.matches({ shown: state }))
  return { actor, floors, reaches }
}

test('of two quick choices of a floor, the second one is shown with its own plan', async () => {
  const { actor, floors, reaches } = start(async () => ({ floorplanId: 1, locationId: 7 }))
  // `SHOW` is handled only once the preparation is over, and the request for floor 1 proves that
  // it is.
  await vi.waitFor(() => expect(floors.has(1)).toBe(true))
  actor.send({ type: 'SHOW', floorplanId: 2 })
  actor.send({ type: 'SHOW', floorplanId: 3 })
  await vi.waitFor(() => expect(floors.has(3)).toBe(true))
  // Floors 1 and 2 are answered as well, but their actors were stopped when `loadingFloor` was
  // left, so only the plan of floor 3 reaches the context.
  for (const { answer } of floors.values()) answer()
  const { context } = await reaches('floor')
  expect(context).toMatchObject({ floorplanId: 3, locationId: undefined, floor: planOf(3) })

  // Another place on the same floor keeps its plan.
  actor.send({ type: 'SHOW', floorplanId: 3, locationId: 8 })
  // Read without waiting: the floor is the same, so only `choose` runs and nothing is loaded.
  expect(actor.getSnapshot().context).toMatchObject({ locationId: 8, floor: planOf(3) })
  actor.send({ type: 'CLOSE_DETAILS_OVERLAY' })
  expect(actor.getSnapshot().context).toMatchObject({ locationId: undefined, floorplanId: 3 })
})

test('failures can be tried again, and lead to where the person wanted to go', async () => {
  const prepare = vi.fn<() => Promise<Choice>>().mockRejectedValueOnce(new Error('No connection'))
  prepare.mockResolvedValue({ floorplanId: 1 })
  const { actor, floors, reaches } = start(prepare)
  await waitFor(actor, (snapshot) => snapshot.matches('preparationFailed'))
  actor.send({ type: 'RETRY' })
  await vi.waitFor(() => expect(floors.has(1)).toBe(true))
  floors.get(1)?.fail()
  await reaches('floorFailed')
  // Without this, the wait below would pass at once on the settled request of the first try.
  floors.clear()
  actor.send({ type: 'RETRY' })
  await vi.waitFor(() => expect(floors.has(1)).toBe(true))
  floors.get(1)?.answer()
  expect((await reaches('floor')).context.floor).toEqual(planOf(1))
  // No floor differs from floor 1, so the machine decides anew, drops the plan and ends on the
  // world map.
  actor.send({ type: 'SHOW' })
  expect((await reaches('world')).context.floor).toBeUndefined()
})
