import { expect, test } from 'vitest'
import { FIELD_DATATYPES, RECURRENCE_TYPES, type FieldDatatype } from '@/core/codes'
import { convertDateToASPNET } from '@/core/dates/dates'
import { host, provideHost } from '@/core/host'
import { toTrackedReservation } from './reservation'
import { buildSave6Request, buildSave6RequestWithTimezone } from './saveRequest'

const start = new Date(2024, 2, 7, 9)
const end = new Date(2024, 2, 7, 10)
const times = { startdate: start, enddate: end }

test('a new single reservation names no occurrence', () => {
  const request = buildSave6RequestWithTimezone(toTrackedReservation(times))
  expect(request).toMatchObject({
    occurrenceDate: '/Date(0)/',
    startDate: convertDateToASPNET(start),
    recurrencetype: 0,
    repeatonthursday: true,
    repeatonmonday: false,
    timezone: null,
  })
  expect(request).not.toHaveProperty('reservationId')
  expect(JSON.parse(JSON.stringify(request))).not.toHaveProperty('exceptions')
})

test('one occurrence of a series is saved under its date', () => {
  const reservation = toTrackedReservation({
    ...times,
    id: '5',
    occurrencedate: start,
    reservationrecurrence: { recurrencetype: RECURRENCE_TYPES.OCCURRENCE },
  })
  expect(buildSave6Request(reservation)).toMatchObject({
    reservationId: '5',
    occurrenceDate: convertDateToASPNET(start),
  })
})

test.each<[string, FieldDatatype, unknown, unknown]>([
  ['bits as their sum', FIELD_DATATYPES.BITWISE, ['1', '4', '16'], 21],
  ['no bits', FIELD_DATATYPES.BITWISE, [], null],
  ['a slider at rest', FIELD_DATATYPES.SLIDER, 0, null],
  ['an empty text', FIELD_DATATYPES.TEXT, '', null],
  ['no locations', FIELD_DATATYPES.LOCATION_DRILLDOWN, [], null],
  ['a date as its instant', FIELD_DATATYPES.DATETIME, start, start.toISOString()],
  [
    'a wall clock as the instant it means here',
    FIELD_DATATYPES.TIME,
    '2024-03-07T09:00:00.000Z',
    start.toISOString(),
  ],
  ['an unreadable date', FIELD_DATATYPES.DATE, 'soon', null],
  ['a number as it is', FIELD_DATATYPES.NUMBER, 0, 0],
])('sends field values: %s', (_name, datatype, value, sent) => {
  const reservation = toTrackedReservation({
    ...times,
    fieldvalues: [{ id: 1, fieldname: 'Field', datatype, value }, { value: 'of an unknown field' }],
  })
  expect(JSON.parse(buildSave6Request(reservation).fields)).toEqual({ Field: sent })
})

test('a date field keeps its clock for people abroad', () => {
  const { authkit, settings } = host()
  provideHost({
    authkit: () => ({ ...authkit(), timezone: 'Tokyo Standard Time' }),
    settings: () => ({ ...settings(), tz_map: { 'Tokyo Standard Time': 'Asia/Tokyo' } }),
  })
  const value = '2024-03-07T09:00:00.000Z'
  const field = { id: 1, fieldname: 'Field', datatype: FIELD_DATATYPES.DATETIME, value }
  const reservation = toTrackedReservation({ ...times, fieldvalues: [field] })
  const { fields } = buildSave6Request(reservation)
  provideHost({ authkit, settings })
  expect(JSON.parse(fields)).toEqual({ Field: '2024-03-07T00:00:00.000Z' })
})

test('sends people by their part, and dates of orders and exceptions on the wire', () => {
  const reservation = toTrackedReservation({
    ...times,
    attendees: [
      { userid: 1, attendeetype: 1 },
      { userid: 2, attendeetype: 2, newestresponsetype: 1 },
      { attendeetype: 2 },
    ],
    orders: [
      { serviceorderid: 1, orderitems: [], servingtimedate: start },
      { serviceorderid: 2, orderitems: [] },
    ],
    exceptions: [
      {
        occurrenceDate: start,
        startDate: start,
        endDate: end,
        custompreparationtime: 15,
        locations: [{ id: 8 }, 9],
      },
    ],
  })
  const request = buildSave6Request(reservation)
  expect(request).toMatchObject({
    hosts: [1],
    requiredAttendees: [2],
    acceptedAttendees: [2],
    orders: [{ servingtimedate: convertDateToASPNET(start) }, { serviceorderid: 2 }],
    exceptions: [
      {
        preparationTime: 15,
        custompreparationtime: 15,
        locations: [8, 9],
        endDate: convertDateToASPNET(end),
      },
    ],
  })
  expect(request.attendeeLocations).toHaveLength(3)
  expect(reservation.orders[0]?.servingtimedate).toBe(start)
})
