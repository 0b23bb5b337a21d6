import { useRecords } from '@/core/caches/useRecords'
import type { Person } from '@/core/endpoints/people'
import type { CollabGroup } from '@/core/records/people/collabGroup'
import { useCollabGroupInfoStore } from '@/people/collabGroupInfoStore'
import { useContactInfoStore } from '@/people/contactInfoStore'

/** A prefixed id such as "contact-12", since ids of people and groups can collide. */
export type PeopleUid = `${'contact' | 'group'}-${number}`

/** The value of a "contactsAndGroups" answer. */
export interface ChosenPeople {
  userids: number[]
  collabgroups: number[]
}

export function isGroupUid(uid: PeopleUid) {
  return uid.startsWith('group')
}

export function idOf(uid: PeopleUid) {
  return Number(uid.slice(uid.indexOf('-') + 1))
}

export function uidOf(record: Person | CollabGroup): PeopleUid {
  return 'collabgroupid' in record ? `group-${record.collabgroupid}` : `contact-${record.id}`
}

export function nameOf(record: Person | CollabGroup) {
  return 'collabgroupid' in record ? record.groupname : (record.name ?? '')
}

/** The uids in an answer, groups first. */
export function uidsOf(value: unknown): PeopleUid[] {
  const { userids, collabgroups } = (value ?? {}) as Partial<ChosenPeople>
  return [
    ...listed(collabgroups).map((id) => `group-${id}` as const),
    ...listed(userids).map((id) => `contact-${id}` as const),
  ]
}

/** The inverse of `uidsOf`. */
export function chosenPeople(uids: readonly PeopleUid[]): ChosenPeople {
  return {
    userids: uids.filter((uid) => !isGroupUid(uid)).map(idOf),
    collabgroups: uids.filter(isGroupUid).map(idOf),
  }
}

function listed(ids: unknown): number[] {
  return Array.isArray(ids) ? ids.map(Number) : []
}

/** Loads the records of these people and groups. */
export function useChatPeople(uids: () => readonly PeopleUid[]) {
  const contacts = useContactInfoStore()
  const groups = useCollabGroupInfoStore()

  return {
    ...useRecords(uids, (uid) => (isGroupUid(uid) ? groups : contacts).loadById(idOf(uid))),
    /** Null until loaded. */
    recordOf: (uid: PeopleUid): Person | CollabGroup | null =>
      isGroupUid(uid) ? groups.getCachedGroup(idOf(uid)) : contacts.getCachedContact(idOf(uid)),
  }
}
