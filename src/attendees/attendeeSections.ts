import { ATTENDEE_RESPONSE_TYPE, type AttendeeResponseType } from '@/core/codes'
import type { Attendee } from '@/core/records/people/attendee'
import { attendingAt, isRemote, remotely, type Attendance } from './attendeeList'

/** What holds those together who take part at one place, or who have given one answer. */
export interface Heading {
  key: string
  name: string
  /** Where those take part who are invited from here; an answer is no place. */
  attendance?: Attendance
}

export interface AttendeeSection extends Heading {
  icon?: string
  iconClass?: string
  attendees: readonly Attendee[]
}

interface Answer {
  text: string
  icon?: string
  iconClass?: string
}

const { NONE, ACCEPTED, DECLINED, PROPOSAL, DELETED, CONFIRMED } = ATTENDEE_RESPONSE_TYPE

/** What people have answered to an invitation. */
export const answers: Record<AttendeeResponseType, Answer> = {
  [NONE]: { text: 'common.attendeeVM.no-response' },
  [ACCEPTED]: {
    text: 'common.attendeeVM.accepted',
    icon: 'calendar-check',
    iconClass: 'text-title',
  },
  [DECLINED]: {
    text: 'common.attendeeVM.declined',
    icon: 'calendar-remove',
    iconClass: 'text-danger',
  },
  [PROPOSAL]: {
    text: 'common.attendeeVM.tentative',
    icon: 'calendar-question',
    iconClass: 'text-hint',
  },
  [DELETED]: { text: 'common.attendeeVM.deleted' },
  [CONFIRMED]: { text: 'common.attendeeVM.confirmed' },
}

export function placeHeading(attendance: Attendance, name: string): Heading {
  const key = isRemote(attendance) ? 'remote' : `place ${attendance.locationid}`
  return { key, name, attendance }
}

/** By the places' names, and those who join from elsewhere last. */
export function sectionsByPlace(
  attendees: readonly Attendee[],
  /** Of a place, 0 for none; nothing for one that isn't known. */
  nameOf: (locationid: number) => string | undefined,
  remoteName: string,
): AttendeeSection[] {
  const present = new Map<number, Attendee[]>()
  for (const attendee of attendees) {
    const { locationid = 0 } = attendee
    // Whoever is at a place that nobody knows is still invited.
    const place = nameOf(locationid) ? locationid : 0
    if (!isRemote(attendee)) present.set(place, [...(present.get(place) ?? []), attendee])
  }
  const places = Array.from(present, ([locationid, members]) => ({
    ...placeHeading(attendingAt(locationid), nameOf(locationid) ?? ''),
    attendees: members,
  }))
  const remote = { ...placeHeading(remotely, remoteName), attendees: attendees.filter(isRemote) }
  return [...sortedByName(places), ...(remote.attendees.length ? [remote] : [])]
}

export function sectionsByAnswer(
  attendees: readonly Attendee[],
  translate: (key: string) => string,
): AttendeeSection[] {
  const sections = Object.entries(answers).map(([code, { text, icon, iconClass }]) => ({
    key: `answer ${code}`,
    name: translate(text),
    icon,
    iconClass,
    attendees: attendees.filter((attendee) => String(attendee.responseType ?? NONE) === code),
  }))
  return sortedByName(sections.filter((section) => section.attendees.length))
}

function sortedByName<Named extends { name: string }>(list: readonly Named[]) {
  return list.toSorted((one, other) => one.name.localeCompare(other.name))
}
