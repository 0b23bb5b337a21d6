import { expect, test } from 'vitest'
import { chooseSpot, type Spot } from './chooseSpot'

const plans: Record<number, number> = { 1: 10, 2: 10, 3: 20, 4: 20, 5: 10 }
const onPlan = (...ids: number[]) => ids.map((id) => ({ id, floorplanid: plans[id] }))

test.each<[string, Spot, number[], { scopePlan?: number; fullPlan?: number }, Spot]>([
  ['the first place with a plan', {}, [9, 3, 1], {}, { floorplanId: 20 }],
  [
    'the floor that is shown, as long as it has places',
    { floorplanId: 10 },
    [3, 1],
    {},
    { floorplanId: 10 },
  ],
  [
    'where the place lies that is looked at',
    { locationId: 3 },
    [1, 3],
    {},
    { floorplanId: 20, locationId: 3 },
  ],
  [
    'the next place in place of one that has gone',
    { floorplanId: 10, locationId: 5 },
    [3, 2],
    {},
    { floorplanId: 10, locationId: 2 },
  ],
  [
    'a colleague, whose place is taken',
    { locationId: 5, isColleague: true },
    [3],
    {},
    { floorplanId: 10, locationId: 5, isColleague: true },
  ],
  [
    'the chosen floor, even without a place',
    { locationId: 1 },
    [],
    { scopePlan: 20 },
    { floorplanId: 20 },
  ],
  ['the floor that is shown, while nothing is free', {}, [], { fullPlan: 20 }, { floorplanId: 20 }],
  ['no plan for places without one', { floorplanId: 10 }, [8, 9], {}, {}],
])('goes to %s', (_where, now, available, limits, spot) => {
  const unavailable = new Set([5])
  const found = { available: onPlan(...available), unavailable, planOf: (id: number) => plans[id] }
  expect(chooseSpot(now, { ...found, ...limits })).toEqual(spot)
})
