import { expect, test } from 'vitest'
import { createActor, fromPromise, waitFor } from 'xstate'
import type { FloorPlan } from '@/core/records/places/floorPlan'
import type { Spot } from './chooseSpot'
import { mapMachine } from './mapMachine'

const floor: FloorPlan = { items: [], fields: [] }

function openMap(choose: () => Promise<Spot>, loadFloor = async () => floor) {
  const actors = {
    choose: fromPromise<Spot, Spot>(choose),
    loadFloor: fromPromise<FloorPlan, number>(loadFloor),
  }
  const map = createActor(mapMachine.provide({ actors })).start()
  map.send({ type: 'OPEN' })
  return map
}

test('a plan that fails is asked for once, and again by hand', async () => {
  let tries = 0
  const map = openMap(
    async () => ({ floorplanId: 1 }),
    async () => {
      if (++tries === 1) throw new Error('offline')
      return floor
    },
  )
  map.send({ type: 'RESULTS_CHANGED' })
  await waitFor(map, (state) => state.matches({ shown: 'failed' }))
  expect(tries).toBe(1)
  map.send({ type: 'RETRY' })
  await waitFor(map, (state) => state.matches({ shown: 'plan' }))
})

test('newer results win over a plan that is being prepared, and a closed map stays closed', async () => {
  const answers: ((spot: Spot) => void)[] = []
  const map = openMap(() => new Promise((resolve) => answers.push(resolve)))
  map.send({ type: 'RESULTS_CHANGED' })
  map.send({ type: 'RESULTS_CHANGED' })
  answers[1]?.({ floorplanId: 2 })
  answers[0]?.({ floorplanId: 1 })
  await waitFor(map, (state) => state.matches({ shown: 'plan' }))
  expect(map.getSnapshot().context.floorplanId).toBe(2)

  map.send({ type: 'RESULTS_CHANGED' })
  map.send({ type: 'CLOSE' })
  answers[2]?.({ floorplanId: 1 })
  await Promise.resolve()
  expect(map.getSnapshot().value).toBe('none')
})

test('further results leave people on the map of buildings until they open a plan', async () => {
  const map = openMap(async () => ({ floorplanId: 1 }))
  map.send({ type: 'SHOW_WORLD' })
  map.send({ type: 'RESULTS_CHANGED' })
  await waitFor(map, (state) => state.matches({ shown: 'world' }))
  map.send({ type: 'SHOW', floorplanId: 3 })
  await waitFor(map, (state) => state.matches({ shown: 'plan' }))
  expect(map.getSnapshot().context.floorplanId).toBe(3)
})
