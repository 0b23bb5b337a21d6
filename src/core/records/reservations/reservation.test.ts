/*
 * Checks how raw reservation data becomes the records that screens use: dates are parsed, fields
 * renamed or dropped, gaps in recurrence and field values filled. Further tests cover reactivity
 * and independent copies, and the two helpers that fit reservations to a single day. Most expected
 * dates are built from local parts, so they hold in whatever time zone the tests run.
 */
import { expect, test } from 'vitest'
import { computed } from 'vue'
import { FIELD_DATATYPES, MIN_DATE, RECURRENCE_TYPES } from '@/core/codes'
import {
  filterReservationsWithinTheDay,
  normaliseReservationDates,
  ReservationOccurrence,
  reservationToJSON,
  spanPermanentReservationOverDay,
  toTrackedReservation,
  type FieldDefinition,
} from './reservation'

const definitions: FieldDefinition[] = [
  { id: 12, fieldname: 'Cost centre', datatype: FIELD_DATATYPES.TEXT },
  { id: 15, fieldname: 'Equipment', datatype: FIELD_DATATYPES.BITWISE },
]

const times = { startdate: new Date(2024, 2, 7, 9), enddate: new Date(2024, 2, 7, 17) }

test('reads the dates of an answer, each only when it is there', () => {
  const reservation = normaliseReservationDates(
    {
      startdate: '2024-03-07T09:00:00.000Z',
      enddate: '2024-03-07T17:00:00.000Z',
      orders: [
        { serviceorderid: 1, orderitems: [], servingtimedate: MIN_DATE },
        { serviceorderid: 2, orderitems: [], servingtimedate: '2024-03-07T12:00:00.000Z' },
      ],
      reservationrecurrence: { endby: '2024-03-08T00:00:00.000Z', recurrencetype: 1 },
    },
    true,
  )
  expect(reservation.startdate).toEqual(new Date('2024-03-07T09:00:00Z'))
  expect(reservation.reservationrecurrence?.endby).toEqual(new Date('2024-03-08T00:00:00Z'))
  // MIN_DATE stands for "no date" here, and the field is removed instead of being kept as a very
  // early time.
  expect(reservation.orders?.[0]).not.toHaveProperty('servingtimedate')
  expect(reservation.orders?.[1]?.servingtimedate).toEqual(new Date('2024-03-07T12:00:00Z'))
})

test('takes the fields it knows, under either name', () => {
  // `startDate` arrives as `startdate` and `skip` as `deleted`. `notes` is missing and gets its
  // default, while `searchid` is not a field of the class and is dropped.
  const raw = { startDate: times.startdate, skip: true, id: '5', searchid: 'a' }
  const reservation = new ReservationOccurrence(raw)
  expect(reservation).toMatchObject({
    id: '5',
    startdate: times.startdate,
    deleted: true,
    notes: '',
  })
  expect(reservation).not.toHaveProperty('searchid')
})

test('a single reservation gets a recurrence that follows its end', () => {
  // The reservation ends on Thursday 7 March at 17:00. `endby` is local midnight of that day and
  // `utcendby` is midnight UTC of the same calendar day, so the two differ by the zone's offset.
  // The mask is 1 << 4 = 16.
  const { reservationrecurrence } = toTrackedReservation(times)
  expect(reservationrecurrence).toMatchObject({
    recurrencetype: RECURRENCE_TYPES.NONE,
    endby: new Date(2024, 2, 7),
    utcendby: new Date(Date.UTC(2024, 2, 7)),
    repeaton: 16,
    day: 7,
    week: 1,
    weekday: 4,
    month: 3,
  })
})

test('a series without a weekday mask gets it from its flags', () => {
  const reservation = toTrackedReservation({
    ...times,
    reservationrecurrence: {
      recurrencetype: RECURRENCE_TYPES.WEEKLY,
      repeatonmonday: true,
      repeatonfriday: true,
      repeatonsunday: false,
    },
  })
  // Monday's 2 plus Friday's 32. The weekday of today or of the end must not slip into the mask.
  expect(reservation.reservationrecurrence?.repeaton).toBe(34)
})

test('lists field values with their definitions and makes empty ones fit their controls', () => {
  // Values come keyed by the id of their definition. The text field must end up with a string and
  // the bitwise one with an array, even when the value was null.
  const fieldvalues = { 15: null, 12: '' }
  expect(toTrackedReservation({ ...times, fieldvalues }, definitions).fieldvalues).toEqual([
    { ...definitions[0], value: '' },
    { ...definitions[1], value: [] },
  ])
  // Without definitions no value can be matched to a field, so the list is empty.
  expect(toTrackedReservation({ ...times, fieldvalues }).fieldvalues).toEqual([])
})

test('reads exceptions from wire dates and services from objects', () => {
  const startDate = new Date(2024, 2, 8, 9)
  // The wire date is midnight UTC and must become local midnight of the same calendar day.
  // `startDate` is a Date already and is passed on as the same object.
  const reservation = toTrackedReservation({
    ...times,
    services: [{ id: 3 }, { id: 4 }],
    exceptions: [
      { occurrenceDate: `/Date(${Date.UTC(2024, 2, 8)})/`, startDate, endDate: startDate },
    ],
  })
  expect(reservation.services).toEqual([3, 4])
  expect(reservation.exceptions[0]?.occurrenceDate).toEqual(new Date(2024, 2, 8))
  expect(reservation.exceptions[0]?.startDate).toBe(startDate)
})

test('screens follow changes, and editing a copy leaves the card behind it as it was', () => {
  const card = toTrackedReservation(
    {
      ...times,
      id: '5',
      locations: [1],
      fieldvalues: { 15: [1, 4] },
      orders: [{ serviceorderid: 1, orderitems: [{ serviceorderitemid: 1, quantity: 2 }] }],
      attendees: [{ userid: 7, attendeetype: 1, locationid: 1, collabgroups: [] }],
    },
    definitions,
  )
  const hosts = computed(() => card.hosts)
  // This first read also caches the computed value, so the last check of the test fails if the
  // later write goes unnoticed.
  expect(hosts.value).toMatchObject([{ userid: 7, attendeetype: 1, locationid: 1 }])

  const before = JSON.stringify(card)
  const copy = toTrackedReservation(reservationToJSON(card), definitions)
  // The copy has to be equal before it is edited, or the comparison after the edits would prove
  // little.
  expect(JSON.stringify(copy)).toBe(before)
  // The edits reach into each kind of nested list, since one shared array or item would show up in
  // the card's JSON.
  copy.locations.push(2)
  for (const { value } of copy.fieldvalues) if (Array.isArray(value)) value.push(8)
  for (const item of copy.orders[0]?.orderitems ?? []) item.quantity = 9
  for (const attendee of copy.attendees) attendee.collabgroups.push({ collabgroupid: 1 })
  expect(JSON.stringify(card)).toBe(before)

  // Attendee type 1 counts as a host and 2 does not, so a change inside an entry must empty the
  // list.
  for (const attendee of card.attendees) attendee.attendeetype = 2
  expect(hosts.value).toEqual([])
})

test('a permanent reservation fills its day; one that only says so among others does not', () => {
  const over = (reservationtype: number) =>
    spanPermanentReservationOverDay(
      { ...times, reservationtype },
      new Date(2024, 2, 5, 11),
      'Asia/Tokyo',
    )
  // The day counts and its time, 11:00, does not. Tokyo is nine hours ahead of UTC, so its 5 March
  // begins at 15:00 UTC on the 4th.
  expect(over(16)).toMatchObject({
    startdate: new Date(2024, 2, 5),
    enddate: new Date(2024, 2, 5, 23, 59, 59),
    utcstartdate: new Date('2024-03-04T15:00Z'),
    utcenddate: new Date('2024-03-05T14:59:59Z'),
  })
  // 17 is 16 + 1: the permanent bit is set along with another one, and the times stay.
  expect(over(17)).toMatchObject(times)
})

test('drops what reaches the day only by its preparation or clean-up', () => {
  const late = { startdate: new Date(2024, 2, 6, 22), enddate: new Date(2024, 2, 6, 23, 30) }
  const early = { startdate: new Date(2024, 2, 8), enddate: new Date(2024, 2, 8, 1) }
  // Clean-up stretches this one from 23:30 to 00:30 on the 7th. Preparation likewise pulls the
  // next one back from midnight to 23:45 on the 7th.
  const cleaned = new ReservationOccurrence({ ...late, customcleanuptime: 60 })
  const prepared = new ReservationOccurrence({ ...early, custompreparationtime: 15 })
  // The same times without clean-up. It stays although it ends before the day, which shows that
  // the filter does not test plain reservations against the day.
  const plain = new ReservationOccurrence(late)
  // Has clean-up time as well, but its own hours lie on the day, so it stays.
  const own = new ReservationOccurrence({ ...times, customcleanuptime: 60 })
  const day = new Date(2024, 2, 7, 12)
  expect(filterReservationsWithinTheDay([cleaned, prepared, plain, own], day)).toEqual([plain, own])
})
