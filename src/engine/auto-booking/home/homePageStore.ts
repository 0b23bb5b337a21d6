import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import type { OfficeDays } from './officeDays'
import { storeOfficeDays } from './storedOfficeDays'

/** The home page's choices that must survive navigating away. */
export const useHomePageStore = defineStore('home-page', () => {
  /** A custom end date; undefined means the last bookable day. */
  const bookTo = shallowRef<Date>()
  /** Office days that the server hasn't confirmed yet. */
  const unsavedDays = shallowRef<OfficeDays>()
  /** Why saving them failed. */
  const saveError = shallowRef<unknown>()
  let saving: Promise<void> | undefined

  /** One request at a time; changes made meanwhile go into the next one. */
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

  /** Saves the given or the still unsaved office days. Resolves to whether all are saved. */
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
