/*
 * Answers where colleagues are and when they are free, from the organisation's reservations and
 * work days. Times that are compared with reservations are first turned from the call's zone into
 * instants, and turned back for the answer. Groups stand for their members, but only groups that
 * the caller may see. isFindable guards the locations, while availabilityOf serves both a given
 * period and each suggested time.
 */
import { EXCHANGE_AVAILABILITY_STATUS, ATTENDEE_RESPONSE_TYPE } from '@/core/codes'
import { DAY, MINUTE, startOfDay, toIso } from '../dates'
import type { Call, Endpoints } from '../endpoint'
import { toClock, toInstant, zoneOf } from '../zones'
import { canSeeGroup } from './groups'
import type { Person } from './people'
import { dayOf } from './workStatus'

const { AVAILABLE, BUSY, UNKNOWN } = EXCHANGE_AVAILABILITY_STATUS

/** Colleagues' locations (if they allow being found) and their availability. */
export const colleagueEndpoints: Endpoints = {
  'webapi/users/findacolleague': (call) => {
    const { organisation, body } = call
    const zone = zoneOf(call)
    const from = toInstant(body.time('from'), zone)
    const to = toInstant(body.time('to'), zone)
    const groups = groupsIn(call, 'collabgroupids')
    const userids = [...body.numbers('userids'), ...groups.flatMap(({ members }) => members)]
    // The Set drops people who were asked for both by id and through a group. Somebody who doesn't
    // allow being found stays in the answer, but with no reservations.
    return [...new Set(userids)].map((userid) => ({
      userid,
      collabgroupids: groups.filter(({ members }) => members.includes(userid)).map(({ id }) => id),
      reservations: !isFindable(call, userid)
        ? []
        : organisation.book
            .ofPeople([userid], from, to)
            .filter(({ details, terminated }) => details.locations.length && !terminated)
            .map(({ reservation, date, start, end, details }) => ({
              reservationid: reservation.id,
              occurrencedate: toIso(toClock(date, zone)),
              subject: details.subject,
              startdate: toIso(toClock(start, zone)),
              enddate: toIso(toClock(end, zone)),
              locations: details.locations,
            })),
    }))
  },

  'webapi/users/colleagueslocationbyday': (call) => {
    const { organisation, body } = call
    const day = startOfDay(body.time('date'))
    const users = body.numbers('users')
    const groups = groupsIn(call, 'groups')
    const everybody = new Set([...users, ...groups.flatMap(({ members }) => members)])
    const present = new Map<number, number[]>()
    for (const id of everybody) {
      const person = organisation.people.get(id)
      if (!person || !isFindable(call, id)) continue
      for (const building of dayOf(organisation, person, day).buildings) {
        // A person with several buildings that day is added under each of them, so the counts can
        // add up to more than the number of people.
        present.set(building, [...(present.get(building) ?? []), id])
      }
    }
    const buildings = [...present].map(([locationid, here]) => ({
      locationid,
      count: here.length,
      users: users.filter((id) => here.includes(id)),
      groups: groups.flatMap(({ id, members }) => {
        const there = members.filter((member) => here.includes(member))
        if (!there.length) return []
        // Without the flag this is false, and spreading false adds no field.
        const asked = body.flag('includegroupmembers') && { users: there }
        return { collabgroupid: id, count: there.length, ...asked }
      }),
    }))
    return { buildings: buildings.toSorted((a, b) => b.count - a.count) }
  },

  'webapi/users/outlookavailability': (call) => {
    const { body, organisation } = call
    const from = toInstant(body.time('datefrom'), zoneOf(call))
    const to = toInstant(body.time('dateto'), zoneOf(call))
    return body.numbers('userids').map((userid) => {
      const person = organisation.people.get(userid)
      return { userid, status: availabilityOf(call, person, from, to) }
    })
  },
  'webapi/users/outlookavailabilitysuggestedtimes': (call) => {
    const { body, organisation, person } = call
    const zone = zoneOf(call)
    const step = 30 * MINUTE
    const wanted = toInstant(body.time('datefrom'), zone)
    // Equal start and end times give 0, which falls back to one step of 30 minutes.
    const length = toInstant(body.time('dateto'), zone) - wanted || step
    // The next half hour strictly after the wanted time: both 10:00 and 10:10 give 10:30.
    const first = Math.floor(wanted / step + 1) * step
    const people = body.numbers('userids').flatMap((id) => organisation.people.get(id) ?? [])
    const times = []
    // Tries 240 starts at most, five days of 48 half hours, and stops early once five times are
    // found.
    for (let start = first; start < first + 5 * DAY && times.length < 5; start += step) {
      const end = start + length
      const isOfficeHour = fallsWithinWork(person, toClock(start, zone), toClock(end, zone))
      // Contacts are UNKNOWN rather than BUSY, so they never rule out a time. Office hours are
      // checked for the caller alone, not for the people asked about.
      const isFree = people.every((each) => availabilityOf(call, each, start, end) !== BUSY)
      if (isOfficeHour && isFree) {
        times.push({ fromtime: toIso(toClock(start, zone)), totime: toIso(toClock(end, zone)) })
      }
    }
    return times
  },
}

function groupsIn({ organisation, body, person }: Call, list: string) {
  return body
    .numbers(list)
    .flatMap((id) => organisation.groups.get(id) ?? [])
    .filter((group) => canSeeGroup(group, person.id))
}

function isFindable({ organisation, person }: Call, id: number) {
  // An id that nobody has gives undefined, which counts as not findable.
  return id === person.id || organisation.people.get(id)?.preferences.allowcolleaguestofindme
}

/** Free or busy, from the meetings a person hasn't declined. Unknown for contacts. */
function availabilityOf(
  { organisation }: Call,
  person: Person | undefined,
  from: number,
  to: number,
) {
  if (!person || person.isContact) return UNKNOWN
  const isBusy = organisation.book
    .ofPeople([person.id], from, to)
    .some(({ details, terminated }) => {
      const mine = details.attendees.find(({ userid }) => userid === person.id)
      // A reservation with one attendee and a place, such as a desk for oneself, leaves that
      // person available.
      const isOwnPlace = details.attendees.length === 1 && details.locations.length > 0
      // Only a clear refusal frees the person; a meeting without an answer still makes them busy.
      const hasDeclined = mine?.responsetype === ATTENDEE_RESPONSE_TYPE.DECLINED
      return !terminated && !details.showtimeasfree && !isOwnPlace && !hasDeclined
    })
  return isBusy ? BUSY : AVAILABLE
}

function fallsWithinWork({ preferences }: Person, start: number, end: number) {
  // Times in the fixed form hh:mm:ss sort as text just as they do by the clock, so they compare
  // directly with the preferences.
  const time = (clock: number) => toIso(clock).slice(11, 19)
  // Without this, a slot from 23:30 to 00:30 would pass, since its end reads as earlier than the
  // end of work.
  const isSameDay = toIso(start).slice(0, 10) === toIso(end).slice(0, 10)
  // Bit 0 is Sunday and bit 6 Saturday. The default 0b0111110 means Monday to Friday: for a
  // Wednesday, 1 << 3 is 8, which is set in it.
  const isWorkingDay = (preferences.workingdays & (1 << new Date(start).getUTCDay())) !== 0
  return (
    isWorkingDay &&
    isSameDay &&
    time(start) >= preferences.startofday &&
    time(end) <= preferences.endofday
  )
}
