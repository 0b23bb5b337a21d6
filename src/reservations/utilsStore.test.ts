import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { Attendee } from '@/core/records/attendee'
import type { LocationRecord } from '@/core/records/location'
import { toTrackedReservation } from '@/core/records/reservation'
import { useUtilsStore } from './utilsStore'

const building: LocationRecord = { id: 1, name: 'North', category: 1 }
const floor: LocationRecord = { id: 2, name: 'First', category: 2, pids: [1] }
const zone: LocationRecord = { id: 3, name: 'Quiet', category: 3, pids: [2, 1] }
const desk: LocationRecord = { id: 4, name: 'Desk', pids: [3, 2, 1] }

beforeEach(() => {
  setActivePinia(createPinia())
})

test('finds the zone, floor and building of a place', () => {
  const utils = useUtilsStore()
  const locations = [desk, floor, zone, building]
  expect(
    utils.getLocationHierarchies([{ locationid: '4' }, { locationid: 3 }, {}], locations),
  ).toEqual([{ otherPlaceMark: desk, zone, floor, building }, { zone, floor, building }, {}])
  expect(utils.getLocationHierarchy({ locationid: 2 }, [floor])).toEqual({ floor })
  const low = { ...desk, pids: [1] }
  expect(utils.getLocationHierarchy({ locationid: 4 }, [low, building])).toEqual({
    otherPlaceMark: low,
    building,
  })
})

test('joins an attendee with the person, known or not', () => {
  const utils = useUtilsStore()
  const users = [{ id: 7, name: 'Ada', email: 'ada@example.com', numbers: [{ number: '1' }] }]
  const known = new Attendee(utils.parseAttendee({ userid: 7, responsetype: 1 }, users))
  expect(known).toMatchObject({ userid: 7, name: 'Ada', hasAccepted: true })
  expect(known.user?.numbers).toEqual([{ number: '1' }])
  const unknown = new Attendee(utils.parseAttendee({ userid: 8 }, users))
  expect(unknown.user).toMatchObject({ name: '', emails: [], email: null })
})

test("tells how the user takes part in a reservation's places", () => {
  const utils = useUtilsStore()
  const now = new Date()
  const reservation = toTrackedReservation({
    startdate: now,
    enddate: now,
    attendees: [
      { userid: 7, locationid: 42, physicallocation: 1 },
      { userid: 8, locationid: 0, physicallocation: 2 },
    ],
  })
  const asked = [{ id: '7' }, { id: 8 }, { id: 9 }].map((user) => [
    utils.isTargetUserInAttendees(reservation.attendees, user.id),
    utils.isAttendingSpeceficLocation(reservation, user),
    utils.isAttendeeRemote(reservation, user),
  ])
  expect(asked).toEqual([
    [true, true, false],
    [true, false, true],
    [false, false, false],
  ])
})

test('sorts by start, end and id', () => {
  const at = (id: string, start: number, end: number) => ({
    id,
    startdate: new Date(start),
    enddate: new Date(end),
  })
  const list = [at('10', 1, 2), at('9', 1, 2), at('1', 1, 3), at('2', 0, 9)]
  expect(useUtilsStore().sortReservations(list)).toBe(list)
  expect(list.map(({ id }) => id)).toEqual(['2', '9', '10', '1'])
})
