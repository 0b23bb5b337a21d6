import { expect, test } from 'vitest'
import { ATTENDEE_RESPONSE_TYPE, ATTENDEE_TYPE, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { Attendee, type AttendeeRecord } from '@/core/records/people/attendee'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { allowedActions, isExtendValid, type ActionTest, type Viewer } from './allowedActions'

const { OPEN, PERMANENT, REQUIRES_ATTENDANCE_CONFIRMATION, RESERVATION } = RESERVATION_TYPE_FLAGS
const { NONE, ACCEPTED, DECLINED, CONFIRMED } = ATTENDEE_RESPONSE_TYPE
const ME = 1
const HOST = 2

const time = (text: string) => new Date(`2026-06-10T${text}Z`)
const host = { userid: HOST, attendeetype: ATTENDEE_TYPE.HOST }
const guest = (newestresponsetype: AttendeeRecord['newestresponsetype'] = NONE) => ({
  userid: ME,
  attendeetype: ATTENDEE_TYPE.REQUIRED,
  newestresponsetype,
})

/** From ten to eleven, with a quarter of an hour to clean up. */
function meeting(attendees: AttendeeRecord[], more: Partial<ReservationOccurrence> = {}) {
  return new ReservationOccurrence({
    id: '7',
    approved: true,
    attendees: attendees.map((each) => new Attendee(each)),
    checkinenabled: true,
    customcleanuptime: 15,
    locations: [4],
    reservationtype: RESERVATION,
    utcearliestcheckin: time('09:45:00'),
    utcstartdate: time('10:00:00'),
    utcenddate: time('11:00:00'),
    ...more,
  })
}

function viewer(now: string, more: Partial<Viewer> = {}): Viewer {
  return {
    now: time(now),
    userid: ME,
    isScheduler: false,
    delegateFor: [],
    attendeesCheckIn: true,
    attendeesCheckOut: true,
    approvalServices: [5],
    isApprover: false,
    ...more,
  }
}

const asHost = { userid: HOST }
const asDelegate = { userid: 3, delegateFor: [HOST] }
const invited = (response?: AttendeeRecord['newestresponsetype']) => [host, guest(response)]

type Case = [
  test: ActionTest,
  meeting: ReservationOccurrence,
  viewer: Partial<Viewer>,
  during: string[],
  outside: string[],
]

test.for<Case>([
  ['isCheckInValid', meeting(invited()), {}, ['09:45:00', '11:00:00'], ['09:44:59', '11:00:01']],
  ['isCheckInValid', meeting(invited()), { attendeesCheckIn: false }, [], ['10:00:00']],
  ['isCheckInValid', meeting([host]), asDelegate, ['10:00:00'], []],
  ['isCheckInValid', meeting([host], { locations: [] }), asHost, [], ['10:00:00']],
  ['isCheckInValid', meeting([host], { approved: false }), asHost, [], ['10:00:00']],
  ['isCheckInValid', meeting([host], { checkedinby: 2 }), asHost, [], ['10:00:00']],
  [
    'isCheckOutValid',
    meeting([host], { checkedinby: 2 }),
    asHost,
    ['10:00:00', '11:15:00'],
    ['09:59:59', '11:15:01'],
  ],
  [
    'isEditValid',
    meeting([host], { locations: [] }),
    asHost,
    ['09:00:00', '11:14:59'],
    ['11:15:00'],
  ],
  ['isEditValid', meeting([host]), { isScheduler: true }, ['23:00:00'], []],
  ['isEditValid', meeting(invited()), {}, [], ['09:00:00']],
  ['isAcceptValid', meeting(invited()), {}, ['10:59:59'], ['11:00:00']],
  ['isAcceptValid', meeting(invited(DECLINED)), {}, ['10:00:00'], []],
  ['isAcceptValid', meeting(invited(CONFIRMED)), {}, [], ['10:00:00']],
  ['isAcceptValid', meeting([host]), asHost, [], ['10:00:00']],
  ['isDeclineValid', meeting(invited(ACCEPTED)), {}, ['10:00:00'], []],
  ['isDeclineValid', meeting(invited(DECLINED)), {}, [], ['10:00:00']],
  ['isEnrollValid', meeting([host], { reservationtype: OPEN }), {}, ['10:59:59'], ['11:00:00']],
  ['isEnrollValid', meeting(invited(), { reservationtype: OPEN }), {}, [], ['10:00:00']],
  [
    'isConfirmAttendanceValid',
    meeting(invited(ACCEPTED), { reservationtype: REQUIRES_ATTENDANCE_CONFIRMATION }),
    {},
    ['10:00:01'],
    ['10:00:00', '11:00:00'],
  ],
  ['isReleaseValid', meeting([host]), asHost, ['09:59:59'], ['10:00:00']],
  ['isReleaseValid', meeting(invited()), asHost, [], ['09:00:00']],
  ['isDeleteValid', meeting([host]), asHost, ['11:14:59'], ['11:15:00']],
  [
    'isApproveValid',
    meeting([host], { approved: false, services: [5] }),
    { isApprover: true },
    ['10:00:00'],
    [],
  ],
  ['isApproveValid', meeting([host], { approved: false }), { isScheduler: true }, [], ['10:00:00']],
])('%s #%$', ([name, reservation, who, during, outside]) => {
  const isValidAt = (now: string) => allowedActions[name](reservation, viewer(now, who))
  expect(during.filter(isValidAt)).toEqual(during)
  expect(outside.filter(isValidAt)).toEqual([])
})

test('a permanent place can only be released, whatever else its type says', () => {
  const place = meeting([host], { reservationtype: RESERVATION | PERMANENT, checkedinby: 0 })
  const now = viewer('09:50:00', { ...asHost, isScheduler: true })
  const names = Object.keys(allowedActions) as ActionTest[]
  expect(names.filter((name) => allowedActions[name](place, now))).toEqual([
    'isLocationInfoValid',
    'isReleaseValid',
  ])
})

test('only what runs gets more time, and a meeting is joined on a web page', () => {
  const running = meeting([host], {
    joinonlinemeetingurl: [{ title: 'Call', url: 'javascript:alert(1)' }],
  })
  const now = viewer('10:30:00', asHost)
  expect(isExtendValid(running, now)).toBe(true)
  expect(isExtendValid(running, viewer('09:50:00', asHost))).toBe(false)
  expect(isExtendValid(meeting([host], { terminated: true }), now)).toBe(false)
  expect(allowedActions.isJoinOnlineMeetingValid(running, now)).toBe(false)
  running.joinonlinemeetingurl.push({ title: 'Call', url: 'https://meet.example/7' })
  expect(allowedActions.isJoinOnlineMeetingValid(running, now)).toBe(true)
})
