/*
 * Derives the one booking form to suggest from the day's status, the clock and the user's
 * reservations. An effect asks the location store to load every booked place, while the returned
 * computed reads the same places from that store's cache. The result is undefined until all checks
 * pass: the status, the end of the day, the loaded places and the enabled forms.
 */
import { computed, watchEffect } from 'vue'
import { USER_STATUS } from '@/core/codes'
import type { WallClock } from '@/core/dates/clocks'
import type { BookingFormDefinition } from '@/core/records/bookingForm'
import type { DayStatus } from '@/core/records/people/dayStatus'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useServerClockStore } from '@/session/serverClockStore'

/** The first form enabled for suggestions whose resource types the user hasn't booked that day. */
export function useSuggestionForm(
  date: () => WallClock,
  /** Null for a past day. */
  status: () => DayStatus | null,
  reservations: () => readonly ReservationOccurrence[],
) {
  const places = useLocationInfoStore()
  const booked = computed(() => [...new Set(reservations().flatMap(({ locations }) => locations))])
  watchEffect(() => {
    for (const id of booked.value) places.loadById(id).catch(console.error)
  })

  return computed((): BookingFormDefinition | undefined => {
    const { forms, endofday } = useSettingsStore()
    // A null status becomes an empty list, so a past day gets no suggestion.
    const codes = status()?.status ?? []
    if (!codes.some((code) => code === USER_STATUS.IN_OFFICE || code === USER_STATUS.AT_HOME))
      return undefined
    const [hours = 24, minutes = 0] = endofday.split(':').map(Number)
    // Setting the time on a copy leaves the caller's date alone. With an `endofday` of "17:30",
    // suggestions stop at exactly 17:30.
    const end = new Date(date()).setHours(hours, minutes, 0, 0)
    if (useServerClockStore().utcminute.getTime() >= end) return undefined

    const records = booked.value.map(places.getCachedLocation)
    // Wait for all booked places to load, or a type that is already booked might be suggested.
    if (records.includes(null)) return undefined
    const types = new Set(records.flatMap((record) => record?.resourcetypes ?? []))
    const wanted = useFeatureFlagsStore().reservationSuggestionForms
    // The order of `forms` decides, not that of the flag's ids.
    return forms.find(
      ({ id, resourcetypes }) =>
        wanted.includes(id) && !resourcetypes.some((type) => types.has(type)),
    )
  })
}
