import type { Attendee } from '@/core/records/attendee'

type Attendees = readonly Attendee[] | null | undefined
type Id = number | string

/** Ids come as numbers and as their digits. */
function entriesOf(attendees: Attendees, user: Id | undefined) {
  return (attendees ?? []).filter(({ userid }) => userid != null && String(userid) === String(user))
}

export function isTargetUserIsHostOrAttendee(attendees: Attendees, user?: Id): boolean {
  return entriesOf(attendees, user).length > 0
}

export function isTargetUserHost(attendees: Attendees, user?: Id): boolean {
  return entriesOf(attendees, user).some(({ isHost }) => isHost)
}

export function isTargetUserIsAttendee(attendees: Attendees, user?: Id): boolean {
  const entries = entriesOf(attendees, user)
  return entries.length > 0 && !entries.some(({ isHost }) => isHost)
}

/** A host can't decline. */
export function hasTargetUserDeclined(attendees: Attendees, user?: Id): boolean {
  return (
    isTargetUserIsAttendee(attendees, user) &&
    entriesOf(attendees, user).some(({ hasDeclined }) => hasDeclined)
  )
}
