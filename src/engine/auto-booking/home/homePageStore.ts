import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { saveUserWorkPeriods } from '@/core/endpoints/automaticBooking'
import type { UserWorkPeriods } from '@/core/records/automaticBooking'

/** What somebody has chosen before the start, and what outlasts a visit to another page. */
export const useHomePageStore = defineStore('home-page', () => {
  /** Chosen in place of the last day that can be booked. */
  const bookTo = shallowRef<Date>()
  const saveState = ref<'saved' | 'saving' | 'failed'>('saved')
  let unsaved: UserWorkPeriods | undefined
  let saving: Promise<void> | undefined

  /** One save at a time; what is chosen meanwhile goes out with the next. */
  async function sendAll() {
    saveState.value = 'saving'
    while (unsaved) {
      const current = unsaved
      try {
        await saveUserWorkPeriods(current)
      } catch (error) {
        console.error(error)
        if (unsaved === current) {
          saveState.value = 'failed'
          return
        }
      }
      if (unsaved === current) unsaved = undefined
    }
    saveState.value = 'saved'
  }

  /** Saves the office days, or those that could not be saved before. Answers whether all are. */
  async function saveOfficeDays(days = unsaved) {
    unsaved = days
    if (unsaved) saving ??= sendAll().finally(() => (saving = undefined))
    await saving
    return saveState.value === 'saved'
  }

  onCacheReset('home-page', () => {
    bookTo.value = undefined
    unsaved = undefined
    saveState.value = 'saved'
  })

  return { bookTo, saveState, saveOfficeDays, unsavedDays: () => unsaved }
})
