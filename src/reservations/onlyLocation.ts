import { ATTENDEE_SPECIFIED_LOCATION } from '@/core/codes'

/** The location for a new attendee: the reservation's only one, else `UNSPECIFIED`. */
export function onlyLocation([only, ...others]: readonly number[]): number {
  return only && !others.length ? only : ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED
}
