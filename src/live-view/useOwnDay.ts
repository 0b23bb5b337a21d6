/*
 * Reads today's reservations with `useFreshRead` and narrows them in two steps: to those attended
 * in person, then to those that haven't ended by the server clock. Each new answer is compared
 * with the one before it, and an active reservation that wasn't there raises a toast and sets
 * `hasNews`.
 */
import { computed, ref, watch } from 'vue'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { hasTargetUserDeclined } from '@/reservations/attendees/attendeeRoles'
import { readOwnDay } from '@/reservations/day/readOwnDay'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import { ownPlaces } from './ownPlaces'
import { useFreshRead } from '@/ui/loading/useFreshRead'

/** The user's reservations of today, with a toast when a new one appears. */
export function useOwnDay() {
  const clock = useServerClockStore()
  const user = useUserStore()

  const { answer, ...read } = useFreshRead(() => readOwnDay(clock.today_r_24h))

  /** The reservations that the user attends in person, without declined or terminated ones. */
  const inPerson = computed(() =>
    (answer.value ?? []).filter(
      (reservation) =>
        !reservation.terminated &&
        !hasTargetUserDeclined(reservation.attendees, user.targetUserId) &&
        ownPlaces(reservation, user.targetUserId).length > 0,
    ),
  )
  const active = computed(() => inPerson.value.filter(({ enddate }) => enddate >= clock.utcnow))

  const hasNews = ref(false)
  watch(answer, (_, former) => {
    const known = new Set(former?.map(keyOf))
    const isNew = active.value.some((reservation) => !known.has(keyOf(reservation)))
    // On the first load `former` is undefined and every reservation would look new, so that load
    // stays silent. While `hasNews` is still set, further news adds no second toast.
    if (former && isNew && !hasNews.value) {
      hasNews.value = true
      useToastStore().addMessage(useIntlStore().t('mobile.live-view.new-reservation-notice'))
    }
    if (!active.value.length) hasNews.value = false
  })

  return { ...read, inPerson, active, hasNews }
}

/**
 * Occurrences of a series can share an id, so the start in milliseconds is part of the key. A
 * reservation moved to another time therefore counts as new.
 */
function keyOf({ id, startdate }: ReservationOccurrence) {
  return `${id} ${+startdate}`
}
