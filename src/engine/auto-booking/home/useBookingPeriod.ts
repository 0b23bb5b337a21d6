import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { addDays, isDayBefore } from '@/core/dates/calendar'
import type { UserAutobookSettings } from '@/core/records/automaticBooking'
import { useServerClockStore } from '@/session/serverClockStore'
import { readServerDay } from '../../serverDay'
import { isLongEnough, presetStarts } from './bookingPeriod'
import { useHomePageStore } from './homePageStore'

/** The start and end of the period to book, with their validation. */
export function useBookingPeriod(settings: () => UserAutobookSettings | undefined) {
  const clock = useServerClockStore()
  const home = useHomePageStore()

  const horizon = computed(() => readServerDay(settings()?.reservationhorizon))
  const minWeeks = computed(() => settings()?.minreservationperiod ?? 0)
  const presets = computed(() => presetStarts(clock.today_r_24h, horizon.value))
  const preset = ref('tomorrow')
  const customFrom = shallowRef<Date>()
  /** The field whose picked date was rejected. */
  const refused = ref<'from' | 'to'>()

  const bookFrom = computed(() => {
    const marked = presets.value.find(({ name }) => name === preset.value)
    return customFrom.value ?? marked?.date ?? addDays(clock.today_r_24h, 1)
  })
  const bookTo = computed(() => home.bookTo ?? horizon.value)
  const minDays = computed(() => Math.max(1, 7 * minWeeks.value))

  function accept(end: 'from' | 'to', from: Date, to: Date | undefined) {
    const isInOrder = !to || isDayBefore(from, to)
    refused.value = isInOrder ? undefined : end
    return isInOrder
  }

  return proxyRefs({
    presets,
    preset,
    choosePreset(name: string) {
      preset.value = name
      refused.value = undefined
    },
    /** The start was picked in the calendar, and overrides the selected preset. */
    isCustomDate: computed(() => !!customFrom.value),
    bookFrom,
    bookTo,
    /** The end is the last day that can be booked. */
    isDefaultEnd: computed(() => !home.bookTo),
    minWeeks,
    isValidBookingPeriod: computed(
      () => !!bookTo.value && isLongEnough(bookFrom.value, bookTo.value, minWeeks.value),
    ),
    refused,
    fromBounds: computed(() => ({
      minDate: clock.today_r_24h,
      maxDate: horizon.value && addDays(horizon.value, -minDays.value),
    })),
    toBounds: computed(() => ({
      minDate: addDays(bookFrom.value, minDays.value),
      maxDate: horizon.value,
    })),
    saveBookFrom(date: Date) {
      if (accept('from', date, bookTo.value)) customFrom.value = date
    },
    saveBookTo(date: Date) {
      if (accept('to', bookFrom.value, date)) home.bookTo = date
    },
    resetFrom() {
      customFrom.value = undefined
      refused.value = undefined
    },
    resetTo() {
      home.bookTo = undefined
      refused.value = undefined
    },
  })
}

export type BookingPeriod = ReturnType<typeof useBookingPeriod>
