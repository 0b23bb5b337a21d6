import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_SPECIFIED_LOCATION,
  ATTENDEE_TYPE,
} from '@/core/codes'
import type { AttendeeRecord } from '@/core/records/people/attendee'
import { groupIdsOf, User, type UserRecord } from '@/core/records/people/user'

/** An attendee as searches and scripts supply it, with `email` and `name` at the top level. */
export type AttendeeData = AttendeeRecord & Pick<UserRecord, 'email' | 'name'>

/** The default attendee fields of a booking's host. */
export const hostAttendance = {
  attendeetype: ATTENDEE_TYPE.HOST,
  physicallocation: ATTENDEE_LOCATION.PHYSICAL,
  locationid: ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED,
  newestresponsetype: ATTENDEE_RESPONSE_TYPE.NONE,
  collabgroups: [],
  directassign: true,
}

export function attendeeFromContact(
  contact: UserRecord & { userid?: number },
  attendance: AttendeeRecord,
): AttendeeRecord {
  const { name, emails, numbers, number, email, id, organisationid } = contact
  const { profilepic, delegateFor, delegateTo, resourceid } = contact
  return {
    ...withDefaults(attendance),
    userid: id ?? contact.userid,
    user: new User({
      name,
      emails,
      numbers,
      number,
      email,
      id,
      organisationid,
      profilepic,
      groups: groupIdsOf(contact),
      delegateFor,
      delegateTo,
      resourceid,
    }),
  }
}

export function attendeeFromAttendeeData({
  user,
  name,
  email,
  ...entry
}: AttendeeData): AttendeeRecord {
  return {
    ...withDefaults(entry),
    user: new User({ name: name ?? user?.name, email: email ?? user?.email }),
  }
}

function withDefaults(attendance: AttendeeRecord): AttendeeRecord {
  return {
    ...attendance,
    selected: true,
    physicallocation: attendance.physicallocation ?? ATTENDEE_LOCATION.PHYSICAL,
    locationid: attendance.locationid ?? ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED,
  }
}
