import type { AttendeeRecord } from '@/core/records/people/attendee'
import { User, type UserRecord } from '@/core/records/people/user'
import { isEqualAsText } from '@/core/text/isEqualAsText'

/** Merges an attendee record with its user's record, ready for `new Attendee`. */
export function parseAttendee(
  attendee: AttendeeRecord,
  users: readonly UserRecord[],
): AttendeeRecord & UserRecord {
  const person = attendee.user ?? users.find(({ id }) => isEqualAsText(id, attendee.userid))
  const newestresponsetype = attendee.responsetype ?? attendee.newestresponsetype
  if (!person) {
    const user = new User({
      name: '',
      profilepic: '',
      email: null,
      emails: [],
      number: null,
      numbers: [],
      id: null,
      organisationid: null,
    })
    return { ...attendee, newestresponsetype, user }
  }
  const { name, email, emails, number, id, organisationid, profilepic } = person
  const user = new User({
    name,
    email,
    emails,
    numbers: person.phones ?? person.numbers,
    number,
    id,
    organisationid,
    profilepic,
  })
  return { ...attendee, ...person, newestresponsetype, user }
}
