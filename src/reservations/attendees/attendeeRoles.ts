import { ATTENDEE_LOCATION, ATTENDEE_SPECIFIED_LOCATION } from '@/core/codes'
import type { Attendee } from '@/core/records/people/attendee'
import { isEqualAsText } from '@/core/text/isEqualAsText'

type Attendees = readonly Attendee[] | null | undefined
type Id = number | string

function hasEntry(
  attendees: Attendees,
  user: Id | undefined,
  fits: (entry: Attendee) => boolean = () => true,
) {
  // Ids may be numbers or strings.
  const id = String(user)
  return !!attendees?.some((entry) => String(entry.userid ?? '') === id && fits(entry))
}

export function isTargetUserIsHostOrAttendee(attendees: Attendees, user?: Id): boolean {
  return hasEntry(attendees, user)
}

export function isTargetUserHost(attendees: Attendees, user?: Id): boolean {
  return hasEntry(attendees, user, ({ isHost }) => isHost)
}

export function isTargetUserIsAttendee(attendees: Attendees, user?: Id): boolean {
  return hasEntry(attendees, user) && !isTargetUserHost(attendees, user)
}

/** A host can't decline. */
export function hasTargetUserDeclined(attendees: Attendees, user?: Id): boolean {
  return (
    hasEntry(attendees, user, ({ hasDeclined }) => hasDeclined) &&
    !isTargetUserHost(attendees, user)
  )
}

/** The person's entry, or an empty one. */
export function selectAttendeeById(attendees: Attendees, user?: Id): Partial<Attendee> {
  return attendees?.find(({ userid }) => isEqualAsText(userid, user)) ?? {}
}

/** Whether the user has chosen one of the reservation's locations. */
export function isAttendingSpeceficLocation(
  { attendees }: { attendees: Attendees },
  user: { id?: Id },
): boolean {
  const { locationid } = selectAttendeeById(attendees, user.id)
  return (locationid ?? 0) !== ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED
}

export function isAttendeeRemote(
  { attendees }: { attendees: Attendees },
  user: { id?: Id },
): boolean {
  return selectAttendeeById(attendees, user.id).physicallocation === ATTENDEE_LOCATION.REMOTE
}
