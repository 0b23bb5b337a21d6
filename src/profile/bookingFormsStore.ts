import { defineStore } from 'pinia'
import { computed } from 'vue'
import { useApiStore } from '@/core/apiStore'
import { keptValue } from '@/core/caches/keptValue'

/** The booking forms. Read them through `settings`; they stand apart because preferences need them too. */
export const useBookingFormsStore = defineStore('booking-forms', () => {
  const kept = keptValue(() => useApiStore().getForms())
  return { forms: computed(() => kept.value.value), read: kept.read, resetCache: kept.forget }
})
