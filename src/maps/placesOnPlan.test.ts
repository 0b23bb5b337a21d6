/*
 * Follows a floor plan from the server's record to the place under the pointer. One plan, read
 * once, feeds the tests of reading, ordering and picking. The record counts y downwards and the
 * places count it upwards, so with a height of 100 a recorded 90 turns into 10.
 */
import { expect, test } from 'vitest'
import { readPlan } from './plan'
import { placeAt, placesOnPlan, spacingOf } from './placesOnPlan'

const HEIGHT = 100
/** A zone with a room and two desks, of which the second stands outside. */
const plan = readPlan(1, {
  fields: [{ fieldname: 'floorplanRawFile', value: '/plan.svg' }],
  items: [
    { locationid: 3, xcenter: 80, ycenter: 90 },
    { locationid: 4, xcenter: 180, ycenter: 90 },
    { locationid: 1, vectors: '0,0,100,0,100,100,0,100' },
    { locationid: 2, vectors: '10.9,10,40,10,40,40,10,40' },
    { locationid: 5, vectors: 'nowhere' },
  ],
})
const places = placesOnPlan(plan?.locationCoords ?? new Map(), HEIGHT)

test('a plan is read from the server’s record; without a picture there is none', () => {
  // Entries are cut to whole numbers, so `10.9` gives 10.
  expect(plan?.locationCoords.get(2)).toEqual([10, 10, 40, 10, 40, 40, 10, 40])
  // Place 5 is left out, because its text gives NaN.
  expect([...(plan?.locationCoords.keys() ?? [])]).toEqual([3, 4, 1, 2])
  expect(readPlan(1, { fields: [], items: [] })).toBeUndefined()
})

test('what holds others lies below them', () => {
  expect(places.map(({ id, holdsOthers }) => [id, holdsOthers])).toEqual([
    [1, true],
    [2, false],
    [3, false],
    [4, false],
  ])
  expect(places[1]?.middle).toEqual([25, 75])
  expect(places[2]?.middle).toEqual([80, 10])
})

test('the mark of a place in the shape of an L stands inside it', () => {
  const corner = [0, 0, 100, 0, 100, 10, 10, 10, 10, 100, 0, 100]
  // The centre of its extent, 50, 50, lies outside the L. At y 50 the shape spans x 0 to 10, hence
  // 5.
  const [{ middle } = { middle: [] }] = placesOnPlan(new Map([[1, corner]]), HEIGHT)
  expect(middle).toEqual([5, 50])
})

test('neighbours tell how much room there is for marks', () => {
  const row = [0, 10, 20, 30, 90].map((x, index) => [index + 1, [x, 0]] as const)
  // The gaps are 10, 10, 10, 10 and 60; the median ignores the outlier.
  expect(spacingOf(placesOnPlan(new Map(row), HEIGHT))).toBe(10)
  expect(spacingOf([])).toBe(Infinity)
})

test.each([
  ['a mark before the zone around it', [78, 15], 3],
  ['a room before the zone around it', [12, 62], 2],
  ['the zone between its places', [60, 50], 1],
  ['the nearest outside of all', [190, 30], 4],
  ['nothing far away', [400, 30], undefined],
])('picks %s', (_, at, id) => {
  // In the first case the mark is about 5.4 away; minus its radius of 8 that is below the zone's
  // 0, so the mark wins.
  expect(placeAt(places, at, { mark: 8, farthest: 50 })).toBe(id)
})
