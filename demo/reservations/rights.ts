/*
 * Decides who may change a reservation. The caller's groups are looked at first, then the hosts
 * and the people they have as delegates. Code that stores a change calls `checkRights` beforehand,
 * which throws instead of returning false.
 */
import { ATTENDEE_TYPE, type AttendeeType } from '@/core/codes'
import { forbidden, type Call } from '../endpoint'
import { ADMINISTRATORS, SCHEDULERS } from '../people/people'
import type { Details } from './book'

export function attendeesOfType({ attendees }: Details, type: AttendeeType) {
  return attendees.filter(({ attendeetype }) => attendeetype === type).map(({ userid }) => userid)
}

/** True for hosts, their delegates, administrators and schedulers. */
export function mayManage({ organisation, me }: Call, details: Details) {
  // Hosts are kept as ids, so one who is missing from `people` still matches by id but has no
  // delegates.
  const hosts = attendeesOfType(details, ATTENDEE_TYPE.HOST)
  return (
    me.groups.some((group) => group === ADMINISTRATORS || group === SCHEDULERS) ||
    hosts.some((id) => id === me.id || organisation.people.get(id)?.delegateTo.includes(me.id))
  )
}

export function checkRights(call: Call, details: Details) {
  if (!mayManage(call, details)) {
    throw forbidden('Only the host, or somebody who may act for the host, can change this.')
  }
}
