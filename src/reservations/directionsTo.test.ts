/*
 * Runs directionsTo on pairs of places and compares the whole result, so a part that should be
 * left out fails the test if it appears.
 */
import { expect, test } from 'vitest'
import { directionsTo } from './directionsTo'

/**
 * The ids are the positions in the list. North thus has id 0, which must still count as a
 * building.
 */
const [north, south, first, second, quiet, loud] = [
  'North',
  'South',
  'First',
  'Second',
  'Quiet',
  'Loud',
].map((name, id) => ({ id, name }))

/**
 * Returns the key without its prefix, so that "go-to" and "stay-in" can be told apart in the
 * results.
 */
const t = (key: string) => key.replace('mobile.', '')

// Each row holds a place, the one before it and the expected directions: first without a former
// place, then from another building, then within the same one.
test.each([
  [{}, null, {}],
  [{ building: north }, null, { building: 'go-to North' }],
  [{ building: north, floor: first }, null, { floor: 'go-to First', building: 'North' }],
  [
    { building: north, floor: first, zone: quiet },
    null,
    { zone: 'go-to Quiet', floor: ' First', building: 'North' },
  ],
  [
    { building: north, floor: first, zone: quiet },
    { building: south },
    { zone: 'go-to Quiet', floor: 'First', building: 'North' },
  ],
  [{ building: north }, { building: north, floor: first }, { building: 'stay-in North' }],
  [{ building: north, floor: first }, { building: north }, { floor: 'go-to First' }],
  [
    { building: north, floor: first, zone: quiet },
    { building: north, floor: second, zone: loud },
    { zone: 'go-to Quiet', floor: 'First' },
  ],
  [
    { building: north, floor: first },
    { building: north, floor: first, zone: quiet },
    { floor: 'stay-on First' },
  ],
  [
    { building: north, floor: first, zone: quiet },
    { building: north, floor: first },
    { zone: 'go-to Quiet', floor: 'First' },
  ],
  [
    { building: north, floor: first, zone: quiet },
    { building: north, floor: first, zone: quiet },
    { zone: 'stay-in Quiet', floor: 'First' },
  ],
])('%j after %j', (place, former, directions) => {
  expect(directionsTo(place, former, t)).toEqual(directions)
})
