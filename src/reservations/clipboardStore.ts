import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

interface Content {
  reservation: ReservationOccurrence
  /** Set for a cut: the place it was cut from. Its other places stay when it is pasted. */
  cutFrom?: number
}

/** Holds the last Copy or Cut. A pasted copy is a new reservation; a pasted cut is moved. */
export const useClipboardStore = defineStore('clipboard', () => {
  const content = shallowRef<Content>()

  function copy(reservation: ReservationOccurrence) {
    content.value = { reservation }
  }

  function cut(reservation: ReservationOccurrence, place: number) {
    content.value = { reservation, cutFrom: place }
  }

  function clear() {
    content.value = undefined
  }
  onCacheReset('clipboard', clear)

  const isCut = computed(() => content.value?.cutFrom !== undefined)

  return {
    content: computed(() => content.value),
    isCut,
    /** The copied reservation. None after a cut, which only the scheduler can paste. */
    reservation: computed(() => (isCut.value ? undefined : content.value?.reservation)),
    copy,
    cut,
    clear,
  }
})
