import { useRecords } from '@/core/caches/useRecords'
import type { Person } from '@/core/endpoints/people'
import type { CollabGroup } from '@/core/records/people/collabGroup'
import { useCollabGroupInfoStore } from '@/people/collabGroupInfoStore'
import { useContactInfoStore } from '@/people/contactInfoStore'

/** Names a person or a group, such as "contact-12": both are counted from 1. */
export type PeopleUid = `${'contact' | 'group'}-${number}`

/** Whom an answer names, or what is suggested. */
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

/** Groups stand before people. */
export function uidsOf(value: unknown): PeopleUid[] {
  const { userids, collabgroups } = (value ?? {}) as Partial<ChosenPeople>
  return [
    ...listed(collabgroups).map((id) => `group-${id}` as const),
    ...listed(userids).map((id) => `contact-${id}` as const),
  ]
}

/** What an answer says of whom was chosen, each kind in its order. */
export function chosenPeople(uids: readonly PeopleUid[]): ChosenPeople {
  return {
    userids: uids.filter((uid) => !isGroupUid(uid)).map(idOf),
    collabgroups: uids.filter(isGroupUid).map(idOf),
  }
}

function listed(ids: unknown): number[] {
  return Array.isArray(ids) ? ids.map(Number) : []
}

/** The records of people and groups who are shown together. */
export function useChatPeople(uids: () => readonly PeopleUid[]) {
  const contacts = useContactInfoStore()
  const groups = useCollabGroupInfoStore()

  return {
    ...useRecords(uids, (uid) => (isGroupUid(uid) ? groups : contacts).loadById(idOf(uid))),
    /** Nothing until it is there. */
    recordOf: (uid: PeopleUid): Person | CollabGroup | null =>
      isGroupUid(uid) ? groups.getCachedGroup(idOf(uid)) : contacts.getCachedContact(idOf(uid)),
  }
}
