/*
 * Enters meetings, desks, parking and statuses around the person with id 1, on days counted from
 * today. One planner is shared by three steps: today's meetings, the person's own places, and the
 * days before and after. The start of the meeting that is on now is worked out once and given both
 * to today's plan and to the change of working hours, so the two agree. Hosts and guests are plain
 * ids and places are found by name, so both have to match the organisation's data.
 */
import {
  ATTENDEE_RESPONSE_TYPE,
  PRIVACY_LEVELS,
  RECURRENCE_PATTERNS,
  RECURRENCE_RANGES,
  RECURRENCE_TYPES,
  RESERVATION_TYPE_FLAGS,
  USER_STATUS,
} from '@/core/codes'
import { DAY, HOUR, MINUTE, weekdayOf } from '../dates'
import type { Organisation } from '../organisation'
import { firstContactId, type Preferences } from '../people/people'
import { NEW_YORK } from '../zones'
import { Planner } from './planner'

const { NONE, DECLINED } = ATTENDEE_RESPONSE_TYPE
const { RESERVATION, UNCONFIRMED, OPEN, REQUIRES_ATTENDANCE_CONFIRMATION, PERMANENT, EXTERNAL } =
  RESERVATION_TYPE_FLAGS

/**
 * One bit for each weekday, the same form as `1 << weekdayOf(today)` further down. Bits 1 to 5 are
 * set, which leaves out the weekend at both ends.
 */
const workingDays = 0b0111110

/** Fills the first person's calendar around today with every kind of reservation. */
export function planFirstPerson(organisation: Organisation, hasFlexibleHours: boolean) {
  const planner = new Planner(organisation)
  // Rounds down to the quarter of an hour. At 10:05 this is 10:00, so the running meeting began at
  // 09:15. At 00:20 the same sum gives 23:30 of the day before, and midnight is taken instead.
  const quarter = Math.floor(Date.now() / (15 * MINUTE)) * 15 * MINUTE
  // The agenda lists what began yesterday as out of hours.
  const running = Math.max(quarter - 45 * MINUTE, new Date().setHours(0, 0, 0, 0))
  planToday(planner, running)
  planOwnPlaces(planner, organisation)
  planOtherDays(planner, organisation)
  const preferences = organisation.people.get(1)?.preferences
  // Changes the person's stored preferences in place, and only after the meeting's start is known.
  if (hasFlexibleHours && preferences) stretchWorkingDay(preferences, running)
}

/**
 * Only a meeting that begins within the working day gets the agenda's large card. The client reads
 * these hours in the device's time zone, which is this computer's unless it connects remotely.
 */
function stretchWorkingDay(preferences: Preferences, meetingStart: number) {
  const hour = new Date(meetingStart).getHours()
  // Two digits are needed because the times are compared as text: '09:00:00' sorts before
  // '10:00:00', but '9:00:00' would not.
  const atHour = (hours: number) => `${String(hours).padStart(2, '0')}:00:00`
  // A meeting from 07:15 moves a later start of the day to 07:00, the full hour before it.
  if (atHour(hour) < preferences.startofday) preferences.startofday = atHour(hour)
  // With a day that ends at 18:00, a meeting from 18:15 moves the end to 20:00. From 22 o'clock
  // on, two more hours would reach 24:00 or beyond, so the day then ends at 23:45.
  if (atHour(hour) >= preferences.endofday)
    preferences.endofday = hour < 22 ? atHour(hour + 2) : '23:45:00'
}

/** `running` is the start of the meeting that is on now. */
function planToday(planner: Planner, running: number) {
  const { today } = planner
  // The meeting lasts 90 minutes and began at most an hour ago, so it has more than 30 minutes
  // left whenever the plan is made.
  planner.enter({
    start: running,
    end: running + 90 * MINUTE,
    host: 2,
    guests: [1, 3, 4, 5, 6, 7, 8],
    group: 1,
    locations: planner.named('Lighthouse'),
    checkedIn: true,
    details: {
      subject: 'Service design critique',
      notes: 'Bring one screen that you are not sure about.',
      services: [1, 2],
      categories: [3],
      orders: [
        {
          serviceorderid: 1,
          serviceid: 2,
          servingtime: 15,
          servingtimeoptions: 1,
          servingtimedate: 0,
          orderitems: [{ serviceorderitemid: 1, serviceitemoptionid: 10, quantity: 2 }],
        },
      ],
    },
  })
  // Runs at the same time as the critique, so person 1 is neither host nor guest here.
  planner.enter({
    start: running,
    end: running + 2 * HOUR,
    host: 17,
    guests: [3, 18, 19],
    locations: planner.named('Beacon'),
    checkedIn: true,
    details: {
      subject: 'First aid refresher',
      notes: 'Please confirm that you are there.',
      reservationtype: RESERVATION | OPEN | REQUIRES_ATTENDANCE_CONFIRMATION,
    },
  })
  // Starts when the refresher ends, half an hour after the critique.
  const next = running + 2 * HOUR
  // `answers` is keyed by person id. `NONE` leaves the invitation of person 1 unanswered.
  planner.enter({
    start: next,
    end: next + 45 * MINUTE,
    host: 3,
    guests: [1, 10, 11, 12, 13],
    answers: { 1: NONE },
    locations: planner.named('Anchor Room'),
    details: { subject: 'Quarterly budget review' },
  })

  // The other meetings keep their usual times, or move later to avoid the ones above.
  let free = next + HOUR
  // Keeps the usual time if the meeting would be over before `running` or starts no earlier than
  // `free`; otherwise it starts at `free`. With `running` at 13:15, `free` is 16:15: the 14:00
  // meeting moves to 16:15, the 15:30 one to 17:45, and the 18:30 one stays. Each call moves
  // `free`, so the order of the calls matters.
  function usual(time: string, length: number) {
    const wanted = planner.at(today, time)
    const start = wanted + length <= running || wanted >= free ? wanted : free
    // A meeting that keeps an early time must not pull `free` back, hence the maximum.
    free = Math.max(free, start + length)
    return { start, end: start + length }
  }
  // Repeats on today's day of the month, three times in all. The day is read in UTC, so the
  // computer's own time zone can't shift it to a neighbouring date.
  planner.enter({
    ...usual('14:00', 90 * MINUTE),
    host: 1,
    guests: [5, 2, 3, 17, 18, 19, 21, 22, 23, firstContactId + 5],
    group: 4,
    locations: planner.named('Conference Hall West', 'Gatehouse', 'Compass'),
    recurrence: {
      recurrencetype: RECURRENCE_TYPES.MONTHLY,
      day: new Date(today).getUTCDate(),
      range: RECURRENCE_RANGES.END_AFTER,
      endafter: 3,
    },
    details: {
      subject: 'Accessibility walkthrough of the new visitor entrance with the facilities team',
      notes: 'We start at the quay and follow the tactile paving to the reception.',
      categories: [1, 2],
    },
  })
  // Repeats on today's weekday. Person 1 takes part remotely, and no place is booked.
  planner.enter({
    ...usual('15:30', 30 * MINUTE),
    host: 4,
    guests: [1],
    remote: [1],
    recurrence: { recurrencetype: RECURRENCE_TYPES.WEEKLY, repeaton: 1 << weekdayOf(today) },
    details: { subject: 'One-to-one', services: [1] },
  })
  planner.enter({
    ...usual('18:30', 45 * MINUTE),
    host: 8,
    guests: [1, 13, 16],
    locations: planner.named('Crow’s Nest'),
    details: { subject: 'Evening tour for the neighbours' },
  })
}

function planOwnPlaces(planner: Planner, { people }: Organisation) {
  // The other days are at home, and the last one is both.
  for (const count of [-2, -1, 0, 1, 3, 4]) {
    // Counts 2 and 5 are missing from the list because those days get a status instead of a desk
    // at the end of this function. The two have to be kept in step.
    const day = planner.workday(count)
    planner.enter({
      start: planner.at(day, '08:30'),
      end: planner.at(day, count === 4 ? '12:30' : '17:00'),
      host: 1,
      locations: planner.named('4.112'),
      checkedIn: true,
      details: { subject: 'Desk 4.112' },
    })
  }
  // A colleague books the next desk twice, leaving it free over lunch.
  for (const [start, end] of [
    ['08:00', '11:30'],
    ['13:00', '17:30'],
  ] as const) {
    planner.enter({
      start: planner.at(planner.workday(0), start),
      end: planner.at(planner.workday(0), end),
      host: 3,
      locations: planner.named('4.113'),
      details: { subject: 'Desk 4.113' },
    })
  }
  // Lasts from midnight to midnight and repeats on working days. It starts five working days back,
  // so that past days show it as well.
  planner.enter({
    start: planner.at(planner.workday(-5), '00:00'),
    end: planner.at(planner.workday(-5) + DAY, '00:00'),
    host: 1,
    locations: planner.named('Bay 018'),
    recurrence: { recurrencetype: RECURRENCE_TYPES.WEEKLY, repeaton: workingDays },
    details: { subject: 'Parking', reservationtype: PERMANENT },
  })
  // Statuses are stored by day. Nothing is set if the organisation has no person 1.
  const statuses = people.get(1)?.statuses
  statuses?.set(planner.workday(2), { status: USER_STATUS.AT_HOME })
  statuses?.set(planner.workday(5), { status: USER_STATUS.NOT_WORKING })
}

function planOtherDays(planner: Planner, { book }: Organisation) {
  const tomorrow = planner.workday(1)
  // `enter` returns the occurrences that it made, which the next step needs to find a single one
  // of them.
  const standUps = planner.enter({
    start: planner.at(planner.workday(-5), '09:15'),
    end: planner.at(planner.workday(-5), '09:30'),
    host: 2,
    guests: [1, 3, 4],
    locations: planner.named('Rudder'),
    checkedIn: true,
    recurrence: {
      recurrencetype: RECURRENCE_TYPES.DAILY,
      pattern: RECURRENCE_PATTERNS.OPTION2,
    },
    details: { subject: 'Morning stand-up' },
  })
  // Finds the occurrence by its exact start. If the series has none on that day, the change below
  // is simply left out.
  const moved = standUps.find(({ start }) => start === planner.at(planner.workday(2), '09:15'))
  if (moved) {
    // Start and end shift by the same 45 minutes, so the stand-up keeps its quarter of an hour,
    // now from 10:00 to 10:15. The other occurrences keep their time.
    book.change(moved, (occurrence) => {
      occurrence.start += 45 * MINUTE
      occurrence.end += 45 * MINUTE
      occurrence.details.subject = 'Stand-up, later because of the fire drill'
    })
  }
  // The hours are read from the clocks of New York: 10:00 there is usually 15:00 in London. The
  // zone is given to `at` for the times and again to the entry itself.
  planner.enter({
    start: planner.at(tomorrow, '10:00', NEW_YORK),
    end: planner.at(tomorrow, '11:00', NEW_YORK),
    zone: NEW_YORK,
    host: 10,
    guests: [1, 15, 20, 5],
    remote: [1, 5],
    answers: { 1: NONE },
    locations: planner.named('High Line'),
    details: { subject: 'Transatlantic studio review', services: [1] },
  })
  // Still waiting for approval, which is said twice: by `approved` and by the `UNCONFIRMED` flag.
  // `RESERVATION` has to be repeated in the combined flags.
  planner.enter({
    start: planner.at(tomorrow, '18:30'),
    end: planner.at(tomorrow, '21:00'),
    host: 1,
    guests: [2, 7, 13, 16],
    locations: planner.named('Conference Hall'),
    details: {
      subject: 'Research fellows’ evening lecture',
      notes: 'Facilities still have to agree to the later closing time.',
      services: [4, 5],
      categories: [2],
      approved: false,
      reservationtype: RESERVATION | UNCONFIRMED,
    },
  })
  // A whole day, from midnight to midnight, that is shown as free time and has no place.
  planner.enter({
    start: planner.at(planner.workday(3), '00:00'),
    end: planner.at(planner.workday(3) + DAY, '00:00'),
    host: 3,
    guests: [1, 2, 4, 5],
    details: { subject: 'Norvale open day', showtimeasfree: true },
  })
  // Has neither guests nor a place, and only its host may see what it is.
  planner.enter({
    start: planner.at(planner.workday(2), '16:30'),
    end: planner.at(planner.workday(2), '17:30'),
    host: 1,
    details: {
      subject: 'Dentist',
      privacy: PRIVACY_LEVELS.ME_ONLY,
      reservationtype: RESERVATION | EXTERNAL,
    },
  })
  // The desk on this day is given up at 12:30, so person 1 joins the afternoon's workshop
  // remotely.
  planner.enter({
    start: planner.at(planner.workday(4), '14:30'),
    end: planner.at(planner.workday(4), '15:30'),
    host: 7,
    guests: [1, 6],
    remote: [1],
    locations: planner.named('Compass'),
    details: { subject: 'Signage workshop', services: [1], categories: [1] },
  })
  // Runs past midnight: the end is 02:00 on the following day, four hours after the start.
  planner.enter({
    start: planner.at(planner.workday(4), '22:00'),
    end: planner.at(planner.workday(4) + DAY, '02:00'),
    host: 2,
    guests: [1, 17, 18],
    locations: planner.named('Electric hatchback'),
    details: { subject: 'Moving the archive to the new store' },
  })
  // An open event in which person 1 has no part yet, neither as host nor as guest.
  planner.enter({
    start: planner.at(tomorrow, '12:15'),
    end: planner.at(tomorrow, '13:00'),
    host: 8,
    guests: [19, 30],
    locations: planner.named('Crow’s Nest'),
    details: {
      subject: 'Lunchtime life drawing',
      notes: 'Paper and charcoal are there.',
      reservationtype: RESERVATION | OPEN,
    },
  })
  planner.enter({
    start: planner.at(tomorrow, '16:00'),
    end: planner.at(tomorrow, '16:30'),
    host: 11,
    guests: [1],
    answers: { 1: DECLINED },
    details: { subject: 'Carpet samples' },
  })
  // The same whole-day pattern as the parking bay, but held by person 3, so this office is
  // somebody else's permanent place.
  planner.enter({
    start: planner.at(planner.workday(-5), '00:00'),
    end: planner.at(planner.workday(-5) + DAY, '00:00'),
    host: 3,
    locations: planner.named('Office 2.01'),
    recurrence: { recurrencetype: RECURRENCE_TYPES.WEEKLY, repeaton: workingDays },
    details: { subject: 'Office 2.01', reservationtype: PERMANENT },
  })
}
