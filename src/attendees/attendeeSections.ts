import { ATTENDEE_RESPONSE_TYPE, type AttendeeResponseType } from '@/core/codes'
import type { Attendee } from '@/core/records/people/attendee'
import { attendingAt, isRemote, remotely, type Attendance } from './attendeeList'

/** The heading of a section: one place, or one response. */
export interface Heading {
  key: string
  name: string
  /** The attendance of people added under this heading; undefined for a response heading. */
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

/** The label and icon of each response to an invitation. */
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

/** Sorted by place name, with remote attendees last. */
export function sectionsByPlace(
  attendees: readonly Attendee[],
  /** A place's name (id 0 means no place); undefined for an unknown place. */
  nameOf: (locationid: number) => string | undefined,
  remoteName: string,
): AttendeeSection[] {
  const present = new Map<number, Attendee[]>()
  for (const attendee of attendees) {
    const { locationid = 0 } = attendee
    // Attendees at an unknown place are listed under "no place".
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
