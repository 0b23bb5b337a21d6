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

/** The page below, as far as its reservation's panels need it. */
interface Source {
  /** Without an id once it is gone. */
  reservation: ReservationOccurrence | (() => ReservationOccurrence)
  refreshPage?: RefreshPage
  /** What the person has come for, as long as it is possible: it stands out. */
  wanted?: () => Way | undefined
}

/** The reservation that people look at closely, in the panels that `ReservationPanels` draws. */
export const useReservationPanelsStore = defineStore('reservation-panels', () => {
  const source = shallowRef<Source>()
  const reservation = computed(() => {
    const found = toValue(source.value?.reservation)
    return found?.id ? found : undefined
  })

  /** From one panel to the next, the same reservation stays with the page that it came from. */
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
