import { defineStore } from 'pinia'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { startOfDay } from '@/core/dates/calendar'
import type { Instant, WallClock } from '@/core/dates/clocks'
import { zonedWallClockToUtc } from '@/core/dates/dates'
import { personZone } from '@/core/dates/personZone'

/**
 * The current time for the whole UI. It follows the server's clock, so that a device with a wrong
 * clock shows the same as all others. Between server responses it advances on a timer.
 */
export const useServerClockStore = defineStore('server-clock', () => {
  /** Milliseconds by which the server is ahead of the device. */
  let lead = 0
  const utcnow = shallowRef<Instant>(new Date())

  /** Syncs with the server's time, given as a wall clock in the user's zone. */
  function setTimerNow(date: WallClock) {
    // In the hour that repeats when daylight saving ends, pick the instant nearer our estimate.
    const instant = zonedWallClockToUtc(date, personZone(), Date.now() + lead)
    lead = instant.getTime() - Date.now()
    if (instant.getTime() !== utcnow.value.getTime()) utcnow.value = instant
  }

  function goOn() {
    utcnow.value = new Date(Date.now() + lead)
  }
  const timer = setInterval(goOn, 10_000)
  // Timers are paused while a phone sleeps.
  document.addEventListener('visibilitychange', goOn)
  onScopeDispose(() => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', goOn)
  })

  // `utcminute` keeps the same Date object for a minute and `today_r_24h` for a day, so that their
  // watchers don't fire on every update.
  const utcminute = computed((former?: Instant): Instant => {
    const minute = Math.floor(utcnow.value.getTime() / 60_000) * 60_000
    return former?.getTime() === minute ? former : new Date(minute)
  })
  const today_r_24h = computed((former?: WallClock): WallClock => {
    const midnight = startOfDay(utcnow.value)
    return former?.getTime() === midnight.getTime() ? former : midnight
  })

  return {
    utcnow: computed(() => utcnow.value),
    /** `utcnow` rounded down to the minute, so that long reservation lists re-render less often. */
    utcminute,
    /** The corrected time in the device's zone, the zone that the day's reservations use. */
    now: computed((): WallClock => utcnow.value as Date),
    /** The start of today in the device's zone. */
    today_r_24h,
    setTimerNow,
  }
})
