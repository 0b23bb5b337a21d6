import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import type { OfficeDays } from './officeDays'
import { storeOfficeDays } from './storedOfficeDays'

/** What somebody has chosen before the start, and what outlasts a visit to another page. */
export const useHomePageStore = defineStore('home-page', () => {
  /** Chosen in place of the last day that can be booked. */
  const bookTo = shallowRef<Date>()
  /** Chosen, and not confirmed by the server. */
  const unsavedDays = shallowRef<OfficeDays>()
  /** Why their last save failed. */
  const saveError = shallowRef<unknown>()
  let saving: Promise<void> | undefined

  /** One save at a time; what is chosen meanwhile goes out with the next. */
  async function sendAll() {
    saveError.value = undefined
    while (unsavedDays.value && !saveError.value) {
      const sent = unsavedDays.value
      try {
        await storeOfficeDays(sent)
        if (unsavedDays.value === sent) unsavedDays.value = undefined
      } catch (error) {
        console.error(error)
        if (unsavedDays.value === sent) saveError.value = error
      }
    }
  }

  /** Saves the office days, or those that could not be saved before. Answers whether all are. */
  async function saveOfficeDays(days = unsavedDays.value) {
    unsavedDays.value = days
    if (days) saving ??= sendAll().finally(() => (saving = undefined))
    await saving
    return !saveError.value
  }

  function dropUnsavedDays() {
    unsavedDays.value = undefined
    saveError.value = undefined
  }

  onCacheReset('home-page', () => {
    bookTo.value = undefined
    dropUnsavedDays()
  })

  return { bookTo, unsavedDays, saveError, saveOfficeDays, dropUnsavedDays }
})
