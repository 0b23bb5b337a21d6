import { useRecords } from '@/core/caches/useRecords'
import type { Person } from '@/core/endpoints/people'
import { useContactInfoStore } from './contactInfoStore'

/** The records of people who are shown together, read at once. */
export function useContacts(ids: () => readonly (number | undefined)[]) {
  const store = useContactInfoStore()
  const known = () => ids().filter((id): id is number => !!id)

  return {
    ...useRecords(known, (id) => store.loadById(id)),
    /** Nothing until it is there. */
    contactOf: (id?: number): Person | null => (id ? store.getCachedContact(id) : null),
  }
}
