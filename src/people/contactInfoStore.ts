import { defineStore } from 'pinia'
import { getContactById, getLightContactById, type Person } from '@/core/endpoints/people'
import type { RecordId } from '@/core/server/batchedRead'
import { recordsById } from '@/core/caches/recordsById'
import { onOtherPerson } from '@/session/onOtherPerson'

/** People and contacts by id: whole records, and light ones for lists. */
export const useContactInfoStore = defineStore('contact-info', () => {
  const full = recordsById(getContactById)
  const light = recordsById(getLightContactById)
  onOtherPerson(resetCache)

  async function loadById(id: RecordId, isLight = false): Promise<Person | null> {
    // Guests who are no contact have a negative id of their own.
    if (Number(id) < 0) return { id: Number(id), name: '' }
    return (isLight ? light : full).loadById(id)
  }

  function getCachedContact(id: RecordId, isLight = false) {
    return (isLight ? light : full).getCached(id)
  }

  /** Call after the contact was changed or deleted. */
  function deleteCachedContact(id: RecordId) {
    full.forget(id)
    light.forget(id)
  }

  function resetCache() {
    full.forgetAll()
    light.forgetAll()
  }

  return { loadById, getCachedContact, deleteCachedContact, resetCache }
})
