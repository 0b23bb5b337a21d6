import type { Attendee } from '@/core/records/attendee'

type Attendees = readonly Attendee[] | null | undefined
type Id = number | string

function hasEntry(
  attendees: Attendees,
  user: Id | undefined,
  fits: (entry: Attendee) => boolean = () => true,
) {
  // Ids come as numbers and as their digits.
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
