import { isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { toServerIsoString } from '@/core/dates/dates'
import type { FreeBusyRequest } from '@/core/endpoints/people'

/** The saved time of a reservation, and the users whose calendars hold it: they look busy then. */
export interface BookedTime {
  userIds: readonly number[]
  startDate: WallClock
  endDate: WallClock
}

export interface FreeBusyQuestion {
  userIds: readonly number[]
  startDate: WallClock
  endDate: WallClock
  /** The organisation allows free/busy look-ups, and the caller needs one. */
  isEnabled: boolean
  /** For a reservation that is being changed. */
  booked?: BookedTime
}

/** Those whose calendars hold this very reservation in some of these minutes. */
export function alreadyBooked({ userIds, startDate, endDate, booked }: FreeBusyQuestion) {
  const isOverlap = !!booked && booked.startDate < endDate && startDate < booked.endDate
  return isOverlap ? userIds.filter((id) => booked.userIds.includes(id)) : []
}

/**
 * The requests that tell whether people are free. Those who are in the reservation already are
 * asked about only outside its saved time.
 */
export function freeBusyRequests(question: FreeBusyQuestion): FreeBusyRequest[] {
  const { userIds, startDate, endDate, isEnabled, booked } = question
  if (!isEnabled || !isSameDate(startDate, endDate)) return []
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
