import { defineStore } from 'pinia'
import { computed, shallowRef, toValue } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import type { ActionOutcome } from './actionMachine'
import type { RefreshPage } from './useActionRun'

export const SUMMARY_SLIDE_UP = 'SUMMARY_SLIDE_UP'
export const RESERVATION_OPTIONS_SLIDE_UP = 'RESERVATION_OPTIONS_SLIDE_UP'
export const ATTENDEES_SLIDE_UP = 'ATTENDEES_SLIDE_UP'
export const LOCATIONS_SLIDE_UP = 'LOCATIONS_SLIDE_UP'
export const NOTES_SLIDE_UP = 'NOTES_SLIDE_UP'

/** A button that does something with the reservation. */
interface Way {
  text: string
  run: () => Promise<ActionOutcome | 'left'>
}

/** What the panels need from the page that opened them. */
interface Source {
  /** Has no id once the reservation no longer exists. */
  reservation: ReservationOccurrence | (() => ReservationOccurrence)
  refreshPage?: RefreshPage
  /** The action that the user came for, shown as the main button while it is possible. */
  wanted?: () => Way | undefined
}

/** The reservation shown in the panels of `ReservationPanels`. */
export const useReservationPanelsStore = defineStore('reservation-panels', () => {
  const source = shallowRef<Source>()
  const reservation = computed(() => {
    const found = toValue(source.value?.reservation)
    return found?.id ? found : undefined
  })

  /** For the same reservation and without a new `refreshPage`, the earlier callbacks are kept. */
  function open(
    panel: string,
    about: Source['reservation'],
    refreshPage?: RefreshPage,
    wanted?: Source['wanted'],
  ) {
    if (refreshPage || toValue(about) !== reservation.value)
      source.value = { reservation: about, refreshPage, wanted }
    const navigator = useSlideUpNavigatorStore()
    navigator.remove(panel)
    navigator.push(panel)
  }

  onCacheReset('reservation-panels', () => {
    source.value = undefined
  })

  return {
    reservation,
    wanted: computed(() => source.value?.wanted?.()),
    refreshPage: async () => source.value?.refreshPage?.(),
    open,
  }
})
