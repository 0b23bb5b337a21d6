import { ATTENDEE_SPECIFIED_LOCATION } from '@/core/codes'

/** Where somebody who joins a reservation will be; unspecified when there are several places. */
export function onlyLocation([only, ...others]: readonly number[]): number {
  return only && !others.length ? only : ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED
}
