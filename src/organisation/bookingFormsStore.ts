import { defineStore } from 'pinia'
import { computed } from 'vue'
import { keptValue } from '@/core/caches/keptValue'
import { getForms } from '@/core/endpoints/settings'

/**
 * The booking forms. Read them through `settings`; this is a separate store because the preferences
 * need them too.
 */
export const useBookingFormsStore = defineStore('booking-forms', () => {
  const kept = keptValue(getForms)
  return { forms: computed(() => kept.value.value), read: kept.read, resetCache: kept.forget }
})
