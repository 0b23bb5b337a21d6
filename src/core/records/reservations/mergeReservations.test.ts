/*
 * Runs the merge functions on pairs of occurrences, one that stands for the record on screen and
 * one for a fresh response, and checks three things: which change keys come back, which objects
 * keep their identity, and what the target holds afterwards. The first tests merge single
 * reservations, the later ones whole lists, where pairing by key decides what counts as updated,
 * added or deleted. Tests that compare with `toBe` rely on Vue handing out the same proxy for the
 * same raw object.
 */
import { expect, test } from 'vitest'
import { reactive, watchEffect } from 'vue'
import {
  mergeReservations,
  simpleTrackedArrayMerge,
  updateTrackedReservationsArray,
} from './mergeReservations'
import { toTrackedReservation, type ReservationRecord } from './reservation'
import { User } from '../people/user'

const startdate = new Date(2024, 2, 7, 9)
const enddate = new Date(2024, 2, 7, 10)

/**
 * Each call makes its own Date objects, as two responses would, so start and end count as
 * unchanged only if they are compared by timestamp.
 */
function occurrence(fields: Partial<ReservationRecord> = {}) {
  return toTrackedReservation({
    id: '5',
    startdate: new Date(startdate),
    enddate: new Date(enddate),
    ...fields,
  })
}

test('an attendee who answers stays the same record, with the person that a screen filled in', () => {
  const answered = (newestresponsetype: 0 | 1) => ({
    attendees: [{ userid: 7, newestresponsetype }, { userid: 8 }],
  })
  const target = occurrence(answered(0))
  const [attendee] = target.attendees
  if (attendee) attendee.user = new User({ name: 'Ada' })
  // One field of user 7 differs and user 8 is the same, which gives one key. Every further changed
  // field of an attendee would add another 'attendees'.
  expect(mergeReservations(target, occurrence(answered(1)))).toEqual(['attendees'])
  expect(target.attendees[0]).toBe(attendee)
  expect(attendee).toMatchObject({ hasAccepted: true, name: 'Ada' })
})

test('only what differs is written', () => {
  const fields = {
    locations: [1, 2],
    joinonlinemeetingurl: [{ title: 'Video', url: 'https://meet.example.com/1' }],
    orders: [{ serviceorderid: 1, orderitems: [{ serviceorderitemid: 1, quantity: 2 }] }],
    utcstartdate: startdate,
  }
  const target = occurrence(fields)
  let drawn = 0
  // The first run finds `drawn` at 0 and goes on to stringify, which makes the effect depend on
  // all that the JSON reads. Later runs would just count, and the sync flush makes them happen
  // during the merge itself.
  watchEffect(() => drawn++ || JSON.stringify(target), { flush: 'sync' })
  // The copy of a date is a new object each time and counts as a change.
  const again = occurrence({ ...fields, utcstartdate: new Date(startdate) })
  expect(mergeReservations(target, again)).toEqual(['utcstartdate'])
  // The equal date is reported above but not written, so nothing has triggered the effect since
  // its first run.
  expect(drawn).toBe(1)
})

test('names every part that has changed', () => {
  const exception = { occurrenceDate: startdate, startDate: startdate, endDate: enddate }
  const order = { serviceorderid: 1, comment: 'Warm' }
  const target = occurrence({
    subject: 'Old',
    locations: [1, 2],
    exceptions: [{ ...exception, locations: [1] }],
    orders: [{ ...order, orderitems: [{ serviceorderitemid: 1, quantity: 2 }] }],
    reservationrecurrence: { recurrencetype: 1, endby: startdate },
  })
  const changes = mergeReservations(
    target,
    occurrence({
      subject: 'New',
      locations: [2, 3],
      exceptions: [{ ...exception, endDate: new Date(2024, 2, 7, 11), locations: [2] }],
      orders: [{ ...order, comment: 'Cold', orderitems: [{ serviceorderitemid: 1, quantity: 3 }] }],
      reservationrecurrence: { recurrencetype: 1, endby: enddate },
    }),
  )
  // Sorted because the keys come in the order of the record's fields, and item changes come before
  // those of their order. Places give one key although 1 went and 3 came.
  expect(changes.toSorted()).toEqual([
    'exceptions-endDate',
    'exceptions-locations',
    'locations',
    'orderitems',
    'orders-comment',
    'reservationrecurrence-endby',
    'subject',
  ])
  expect(target).toMatchObject({ subject: 'New', locations: [2, 3] })
  expect(target.orders[0]?.orderitems[0]?.quantity).toBe(3)
})

test('merges plain lists in place and keeps their order', () => {
  const list = reactive([3, 1, 1, 2])
  // The fresh 1 pairs with the first 1 and the 3 with the 3. The second 1 and the 2 find no
  // partner and go, and 4 is appended.
  expect(simpleTrackedArrayMerge(list, [1, 3, 4])).toBe(true)
  expect(list).toEqual([3, 1, 4])
  // The order differs but every entry finds a partner, so nothing is written.
  expect(simpleTrackedArrayMerge(list, [4, 3, 1])).toBe(false)
})

test('a field value that went leaves no older one behind', () => {
  const field = (id: number, value: string) => ({ id, fieldname: `Field ${id}`, value })
  const target = occurrence({ fieldvalues: [field(1, 'a'), field(2, 'b'), field(3, 'old')] })
  // Values merge by position: the new field 3 replaces field 2 at index 1, and the old field 3 at
  // index 2 must then be cut off, or the field would appear twice.
  mergeReservations(target, occurrence({ fieldvalues: [field(1, 'a'), field(3, 'new')] }))
  expect(target.fieldvalues).toEqual([field(1, 'a'), field(3, 'new')])
})

test('what a screen added goes with the merge', () => {
  const target = occurrence()
  target.locationHierarchy = {}
  // The merge walks the fields of the target, so it also meets one for which the fresh record has
  // no value.
  expect(mergeReservations(target, occurrence())).toEqual(['locationHierarchy'])
  expect(target.locationHierarchy).toBeUndefined()
})

test('two nights of one series stay two, each merged with its own', () => {
  const night = (day: number, subject = '') =>
    occurrence({ id: '5', occurrencedate: new Date(2024, 2, day), subject })
  const tracked = reactive([night(6), night(7)])
  const [first, second] = tracked
  // The response has another order and one more night. Nights 6 and 7 are found by id plus
  // occurrence date and keep their places, and night 8 goes to the end.
  const result = updateTrackedReservationsArray(tracked, [night(7, 'Late'), night(8), night(6)])
  expect(tracked.slice(0, 2)).toEqual([first, second])
  expect(tracked[1]).toBe(second)
  expect(second?.subject).toBe('Late')
  expect(result.updated).toEqual([second])
  expect(result.added).toHaveLength(1)
  expect(result.deleted).toEqual([])
})

test('what is not saved yet is known by its start and places', () => {
  // The key sorts the places as text, so [2, 10] and [10, 2] both give "10,2" and the two records
  // pair up.
  const tracked = reactive([occurrence({ id: '', locations: [2, 10] }), occurrence({ id: '6' })])
  const [unsaved, gone] = tracked
  const result = updateTrackedReservationsArray(tracked, [
    occurrence({ id: '', locations: [10, 2] }),
  ])
  expect(tracked).toHaveLength(1)
  expect(tracked[0]).toBe(unsaved)
  // `updated` stays empty because another order of the same places is no change.
  expect(result).toEqual({ added: [], updated: [], deleted: [gone] })
})

test('places keep their order in reservations that have no id yet', () => {
  const held = occurrence({ id: '', locations: [9, 2] })
  updateTrackedReservationsArray([held], [occurrence({ id: '', locations: [9, 2] })])
  // Building the key must sort a copy of the places; sorting in place would leave [2, 9] here.
  expect(held.locations).toEqual([9, 2])
})
