/*
 * Checks where a user has to be, first for single reservations and then for whole days around a
 * fixed noon. The first place of a reservation doubles as its start hour, so the expected number
 * tells which one was chosen.
 */
import { expect, test } from 'vitest'
import { ATTENDEE_LOCATION } from '@/core/codes'
import { Attendee } from '@/core/records/people/attendee'
import { ownPlaces, placeOfNow } from './ownPlaces'

const NOW = new Date(2026, 5, 9, 12)
const { REMOTE, PHYSICAL } = ATTENDEE_LOCATION

/** The id of its first place equals its start hour. */
function reservation(start: number, end: number, { isRemote = false, locationid = 0 } = {}) {
  // Second in the list, so that taking the first attendee would fail. A `locationid` of 0 counts
  // as no place of their own.
  const attendee = { userid: 1, physicallocation: isRemote ? REMOTE : PHYSICAL, locationid }
  return {
    attendees: [new Attendee({ userid: 2 }), new Attendee(attendee)],
    locations: [start, 99],
    startdate: new Date(2026, 5, 9, 0, start * 60),
    enddate: new Date(2026, 5, 9, 0, end * 60),
  }
}

test('people go where they attend in person', () => {
  expect(ownPlaces(reservation(9, 10), 1)).toEqual([9, 99])
  expect(ownPlaces(reservation(9, 10, { locationid: 5 }), 1)).toEqual([5])
  expect(ownPlaces(reservation(9, 10, { isRemote: true }), 1)).toEqual([])
  expect(ownPlaces(reservation(9, 10), 3)).toEqual([])
})

// At noon, whatever starts after 11:55 counts as next: 11.95 is 11:57, so it wins over the one
// running since 10. When all are over, the latest end decides: 7 ended at 11, but 8 at 9.
test.for([
  { name: 'nothing', day: [], place: undefined },
  {
    name: 'what comes next before what runs',
    day: [reservation(13, 14), reservation(10, 17)],
    place: 13,
  },
  { name: 'what has just begun', day: [reservation(11.95, 13), reservation(10, 17)], place: 11.95 },
  {
    name: 'what runs before what is over',
    day: [reservation(8, 18), reservation(9, 10)],
    place: 8,
  },
  { name: 'what was last', day: [reservation(7, 11), reservation(8, 9)], place: 7 },
  {
    name: 'not where they only call in',
    day: [reservation(13, 14, { isRemote: true }), reservation(15, 16)],
    place: 15,
  },
])('the place of now: $name', ({ day, place }) => {
  expect(placeOfNow(day, NOW, 1)).toBe(place)
})
