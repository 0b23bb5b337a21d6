import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** The copied reservation, to be pasted as often as somebody likes. */
export const useClipboardStore = defineStore('clipboard', () => {
  const reservation = shallowRef<ReservationOccurrence>()

  function copy(copied: ReservationOccurrence) {
    reservation.value = copied
  }

  function clear() {
    reservation.value = undefined
  }
  onCacheReset('clipboard', clear)

  return { reservation, copy, clear }
})
