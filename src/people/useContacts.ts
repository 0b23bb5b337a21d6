import { useRecords } from '@/core/caches/useRecords'
import type { Person } from '@/core/endpoints/people'
import { useContactInfoStore } from './contactInfoStore'

/** Loads the records of several people in one batch. */
export function useContacts(ids: () => readonly (number | undefined)[]) {
  const store = useContactInfoStore()
  const known = () => ids().filter((id): id is number => !!id)

  return {
    ...useRecords(known, (id) => store.loadById(id)),
    /** Null until the record is loaded. */
    contactOf: (id?: number): Person | null => (id ? store.getCachedContact(id) : null),
  }
}
