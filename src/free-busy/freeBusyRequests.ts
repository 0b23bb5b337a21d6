import { isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { toServerIsoString } from '@/core/dates/dates'
import type { FreeBusyRequest } from '@/core/endpoints/people'
import { onClockOf, type MeetingTime } from './meetingTime'

/** The saved time of a reservation, and the users whose calendars hold it: they look busy then. */
export interface BookedTime extends MeetingTime {
  userIds: readonly number[]
}

export interface FreeBusyQuestion extends MeetingTime {
  userIds: readonly number[]
  /** The organisation allows free/busy look-ups, and the caller needs one. */
  isEnabled: boolean
  /** For a reservation that is being changed. */
  booked?: BookedTime
}

/** Those whose calendars hold this very reservation in some of these minutes. */
export function alreadyBooked({ userIds, booked, ...time }: FreeBusyQuestion) {
  if (!booked) return []
  const [asked, saved] = [onClockOf(time), onClockOf(booked)]
  const isOverlap = saved.startDate < asked.endDate && asked.startDate < saved.endDate
  return isOverlap ? userIds.filter((id) => booked.userIds.includes(id)) : []
}

/**
 * The requests that tell whether people are free. Those who are in the reservation already are
 * asked about only outside its saved time.
 */
export function freeBusyRequests(question: FreeBusyQuestion): FreeBusyRequest[] {
  const { userIds, isEnabled } = question
  if (!isEnabled || !isSameDate(question.startDate, question.endDate)) return []
  const { startDate, endDate } = onClockOf(question)
  const booked = question.booked && onClockOf(question.booked)
  const members = alreadyBooked(question)
  const others = userIds.filter((id) => !members.includes(id))
  const asked: [number[], WallClock, WallClock][] = [[others, startDate, endDate]]
  if (booked && startDate < booked.startDate) asked.push([members, startDate, booked.startDate])
  if (booked && booked.endDate < endDate) asked.push([members, booked.endDate, endDate])
  return asked
    .filter(([userids]) => userids.length)
    .map(([userids, from, to]) => ({
      userids,
      datefrom: toServerIsoString(from),
      dateto: toServerIsoString(to),
    }))
}
