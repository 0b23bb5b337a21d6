import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import type { WallClock } from '@/core/dates/clocks'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'
import type { Places } from '../usePlaces'
import { searchDay } from './searchDay'

export type Search = ReturnType<typeof useSearch>

interface Criteria {
  text: string
  isMine: boolean
}

/** The applied reservation search and its results. */
interface Applied extends Criteria {
  reservations: readonly ReservationOccurrence[]
}

/** Narrows the places on the grid by their names, and by reservations of the day. */
export function useSearch(places: Places, day: () => WallClock, zone: () => string) {
  const { profile, KEYS } = useUserProfileStore()
  const isOpen = computed(() => profile.getValue(KEYS.schedulerAdvancedSearch) === true)

  /** False while the bar is open only by the stored preference: then it doesn't take the focus. */
  const wasToggled = ref(false)

  const locationText = ref('')
  const applied = shallowRef<Applied>()
  /** The search that is under way. Answers to any other are dropped. */
  const pending = shallowRef<Criteria>()
  /** The criteria that the controls show. They change on input, before the answer arrives. */
  const wanted = computed(() => pending.value ?? applied.value ?? { text: '', isMine: false })

  async function find(text: string, isMine: boolean) {
    const found = await searchDay(day(), zone(), {
      searchcriteria: text,
      searchmyreservations: isMine,
    })
    const matching = new Set(places.matching.map(({ id }) => id))
    const isAmong = ({ locations }: ReservationOccurrence) =>
      locations.some((id) => matching.has(Number(id)))
    // Reservations in places that pass the filter come first.
    return [...found.filter(isAmong), ...found.filter((each) => !isAmong(each))]
  }

  function show(next: Applied) {
    pending.value = undefined
    locationText.value = ''
    applied.value = next
  }

  async function apply(text: string, isMine: boolean) {
    if (!text && !isMine) return clear()
    const criteria = { text, isMine }
    pending.value = criteria
    try {
      const reservations = await find(text, isMine)
      if (pending.value === criteria) show({ ...criteria, reservations })
    } catch (error) {
      if (pending.value !== criteria) return
      pending.value = undefined
      useToastStore().addMessage(failureMessage(error))
    }
  }

  function clear() {
    pending.value = undefined
    locationText.value = ''
    applied.value = undefined
  }

  function toggle() {
    // Closing the bar ends the search, which would otherwise filter the grid invisibly.
    if (isOpen.value) clear()
    wasToggled.value = true
    profile.setKey(KEYS.schedulerAdvancedSearch, !isOpen.value).catch(console.error)
  }

  // On another day, repeat "My reservations" and clear the other criteria.
  watch([() => day().getTime(), zone], () => {
    const { isMine } = wanted.value
    clear()
    if (isMine) void apply('', true)
  })
  watch(() => JSON.stringify([places.formId, places.filter]), clear)

  /** The ids of the matching places; null without a search. */
  const found = computed(() => {
    if (!applied.value && !locationText.value) return null
    const rows = applied.value
      ? [
          ...new Set(applied.value.reservations.flatMap(({ locations }) => locations.map(Number))),
        ].flatMap((id) => places.byId.get(id) ?? [])
      : places.matching
    const text = locationText.value.toLowerCase()
    return rows.filter(({ name }) => name.toLowerCase().includes(text)).map(({ id }) => id)
  })
  watch(found, (ids) => (places.found = ids), { flush: 'sync' })

  return proxyRefs({
    isOpen,
    wasToggled,
    toggle,
    locationText,
    applied,
    wanted,
    /** The found reservations. All others are greyed out. */
    isolated: computed(() => applied.value?.reservations ?? null),
    find,
    show,
    apply,
    clear,
  })
}
