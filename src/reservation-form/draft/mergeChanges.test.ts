import { expect, test } from 'vitest'
import { ATTENDEE_RESPONSE_TYPE, RECURRENCE_TYPES, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import {
  toTrackedReservation,
  type ReservationRecord,
  type ServiceOrder,
} from '@/core/records/reservations/reservation'
import { DELIVERY_LINKS } from '@/core/records/reservations/service'
import { mergeChanges } from './mergeChanges'

type Changes = Partial<ReservationRecord>

const at = (hour: number, day = 7) => new Date(2030, 0, day, hour)
const hourFrom = (hour: number) => ({ startdate: at(hour), enddate: at(hour + 1) })
const skipped = (day: number, hour = 9) => ({
  occurrenceDate: at(hour, day),
  startDate: at(hour, day),
  endDate: at(hour + 1, day),
  skip: true,
})
const order = (quantity: number) => ({
  serviceid: 4,
  serviceorderid: 1,
  orderitems: [{ serviceorderitemid: 1, quantity }],
})
const fields = (...values: string[]) => values.map((value, id) => ({ id, value }))
const people = (...ids: number[]) => ids.map((userid) => ({ userid }))
const { ACCEPTED } = ATTENDEE_RESPONSE_TYPE

function merge(mine: Changes, theirs: Changes, touched = Object.keys(mine)) {
  const version = (changes: Changes) =>
    toTrackedReservation({
      ...hourFrom(9),
      subject: 'Planning',
      locations: [1],
      attendees: people(1, 2),
      fieldvalues: fields('a', 'b'),
      services: [4],
      orders: [order(1)],
      reservationrecurrence: { recurrencetype: RECURRENCE_TYPES.WEEKLY },
      ...changes,
    })
  return mergeChanges({ base: version({}), mine: version(mine), theirs: version(theirs) }, touched)
}

test.each<[string, Changes, Changes, object]>([
  ['the same text', { subject: 'Mine' }, { subject: 'Theirs' }, { subject: 'Mine' }],
  ['the time', { enddate: at(11) }, hourFrom(14), { startdate: at(9), enddate: at(11) }],
  ['the place', { locations: [2] }, { locations: [3] }, { locations: [2] }],
  [
    'the guests',
    { attendees: people(1, 2, 3) },
    { attendees: people(1, 4) },
    { attendees: people(1, 3, 4) },
  ],
  [
    'the seat and the answer of one guest',
    { attendees: [{ userid: 1, locationid: 1 }] },
    { attendees: [{ userid: 1, newestresponsetype: ACCEPTED }, { userid: 4 }] },
    { attendees: [{ locationid: 1, newestresponsetype: ACCEPTED }, { userid: 4 }] },
  ],
  [
    'different custom fields',
    { fieldvalues: fields('mine', 'b') },
    { fieldvalues: fields('a', 'theirs') },
    { fieldvalues: fields('mine', 'theirs') },
  ],
  [
    'an order and its service',
    { orders: [order(2)] },
    { orders: [], services: [] },
    { orders: [order(2)], services: [4] },
  ],
  [
    'the dates of a series, and its time',
    { exceptions: [skipped(14)] },
    { ...hourFrom(14), exceptions: [skipped(21, 14)] },
    { ...hourFrom(14), exceptions: [skipped(14, 14), skipped(21, 14)] },
  ],
])('both have changed %s', (_, mine, theirs, merged) => {
  expect(merge(mine, theirs)).toMatchObject({ merged, hasNews: true })
})

test('what only a rule has changed gives way', () => {
  expect(merge({ enddate: at(11) }, hourFrom(14), []).merged).toMatchObject(hourFrom(14))
})

test.each<[string, Changes]>([
  ['nothing', {}],
  ['the order of the guests', { attendees: people(2, 1) }],
  ['what a save doesn’t send', { checkedinby: 2 }],
  ['the type of what was new', { reservationtype: RESERVATION_TYPE_FLAGS.RESERVATION }],
  ['the form’s own save', { subject: 'Mine', ...hourFrom(11) }],
])('no news: %s', (_, theirs) => {
  expect(merge({ subject: 'Mine', ...hourFrom(11) }, theirs).hasNews).toBe(false)
})

const tea = { serviceorderitemid: 1, serviceitemoptionid: 11, quantity: 1 }
const cake = { serviceorderitemid: 2, serviceitemoptionid: 12, quantity: 2 }

test.each([
  ['its lines in another sequence', { orderitems: [cake, tea] }, false],
  [
    'other ids',
    { serviceorderid: 2, orderitems: [{ ...tea, serviceorderitemid: 3 }, cake] },
    false,
  ],
  ['another quantity', { orderitems: [cake, { ...tea, quantity: 2 }] }, true],
  ['other minutes', { servingtime: 15 }, true],
  ['a fixed time', { servingtimeoptions: DELIVERY_LINKS.FIXED, servingtimedate: at(9) }, true],
])('an order with %s is taken over', (_, change, hasNews) => {
  const opened = { ...order(1), orderitems: [tea, cake] }
  const stored = { ...opened, ...change }
  const version = (own: ServiceOrder) => toTrackedReservation({ ...hourFrom(9), orders: [own] })
  const versions = { base: version(opened), mine: version(opened), theirs: version(stored) }
  expect(mergeChanges(versions, [])).toMatchObject({ merged: { orders: [stored] }, hasNews })
})

/** Equal orders with these ids. */
const orders = (...ids: number[]) => ids.map((id) => ({ ...order(1), serviceorderid: id }))

test.each([
  ['both are stored', orders(1, 2), orders(1, 2), [1, 2]],
  ['the first one has just become equal', orders(1, 2), [order(2), ...orders(2)], [1, 2]],
  ['a third one is new', orders(1, 2, -1), orders(1, 2), [1, 2, -1]],
  ['a third one was saved without an answer', orders(1, 2, -1), orders(1, 2, 3), [1, 2, 3]],
  ['two are new, and one of them is stored', orders(-1, -1), orders(1), [1, -1]],
  ['the server has renumbered them', orders(1, 2), orders(3, 4), [3, 4]],
])('equal orders have an id each: %s', (_, mine, theirs, ids) => {
  const version = (own: ServiceOrder[]) => toTrackedReservation({ ...hourFrom(9), orders: own })
  const versions = { base: version([]), mine: version(mine), theirs: version(theirs) }
  const { merged } = mergeChanges(versions, ['orders'])
  expect(merged.orders?.map(({ serviceorderid }) => serviceorderid)).toEqual(ids)
})
