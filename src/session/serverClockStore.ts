import { defineStore } from 'pinia'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { startOfDay } from '@/core/dates/calendar'
import type { Instant, WallClock } from '@/core/dates/clocks'
import { zonedWallClockToUtc } from '@/core/dates/dates'
import { personZone } from '@/core/dates/personZone'

/**
 * The time that everything on screen goes by: the server's, so that a device whose clock is wrong
 * shows the same as all others. Between two answers of the server it goes on by itself.
 */
export const useServerClockStore = defineStore('server-clock', () => {
  /** Milliseconds by which the server is ahead of the device. */
  let lead = 0
  const utcnow = shallowRef<Instant>(new Date())

  /** Takes up what the server's clock shows: that of the person's zone. */
  function setTimerNow(date: WallClock) {
    // In the hour that comes twice, the device tells which of the two it is.
    const instant = zonedWallClockToUtc(date, personZone(), Date.now() + lead)
    lead = instant.getTime() - Date.now()
    if (instant.getTime() !== utcnow.value.getTime()) utcnow.value = instant
  }

  function goOn() {
    utcnow.value = new Date(Date.now() + lead)
  }
  const timer = setInterval(goOn, 10_000)
  // Timers stand still in a sleeping phone.
  document.addEventListener('visibilitychange', goOn)
  onScopeDispose(() => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', goOn)
  })

  // The same date all minute long, and the next one all day long, so that nobody is told of a change
  // at every answer.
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
    /** The same without its seconds, for what is shown of many reservations at once. */
    utcminute,
    /** What a right clock shows where the device is, as the times of the day's reservations do. */
    now: computed((): WallClock => utcnow.value as Date),
    /** Midnight of the day that pages call today: the device's. */
    today_r_24h,
    setTimerNow,
  }
})
