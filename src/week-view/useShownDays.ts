import { computed, ref, shallowRef, watch } from 'vue'
import { atMost } from '@/core/atMost'
import { addDays, isSameDate, startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { useUserstatusStore } from '@/people/userstatusStore'
import { useHeaderDateManagerStore } from '@/reservations/day/headerDateManagerStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { chooseDays, isDayOff } from './chooseDays'

/** How far working days are looked for: mostly the first is enough. */
const REACHES = [14, 60]

/** Which days stand side by side. */
export function useShownDays(options: () => { count: number; withDaysOff: boolean }) {
  const userstatus = useUserstatusStore()
  const header = useHeaderDateManagerStore()
  const days = shallowRef<WallClock[]>([])
  /** Why days off may be among them. */
  const problem = ref<'unreadable' | 'none-found'>()

  /** A number is a step from the days that are shown by then. */
  let wishes: (WallClock | number)[] = []
  let isRunning = false

  const first = () => days.value[0] ?? header.selectedDate
  const isOff = (day: WallClock) => isDayOff(userstatus.getCache(day.getTime()))

  async function run() {
    if (isRunning) return
    isRunning = true
    try {
      for (let wish = wishes[0]; wish !== undefined; wish = wishes[0]) {
        const date = typeof wish === 'number' ? addDays(first(), wish) : startOfDay(wish)
        const chosen = await choose(date, date < first())
        // A chosen date takes the place of whatever was wished before.
        if (wishes[0] !== wish) continue
        wishes.shift()
        days.value = chosen.days
        problem.value = chosen.problem
        header.setDate(first())
      }
    } finally {
      isRunning = false
    }
  }

  async function choose(date: WallClock, isBackwards: boolean) {
    const { count, withDaysOff } = options()
    const calendarDays = Array.from({ length: count }, (_, index) => addDays(date, index))
    if (withDaysOff) return { days: calendarDays }
    for (const reach of REACHES) {
      const reading = userstatus.getUserStatus(
        isBackwards ? addDays(date, -reach) : date,
        addDays(date, reach),
      )
      const known = await atMost(reading)
      if (!known) void reading.then((late) => late.length && again())
      if (!known?.length) return { days: calendarDays, problem: 'unreadable' as const }
      const chosen = chooseDays(date, count, { isOff, isBackwards, reach })
      if (chosen) return { days: chosen }
    }
    return { days: calendarDays, problem: 'none-found' as const }
  }

  function goTo(date: WallClock) {
    // Always another object, so that a running wish knows that it no longer counts.
    wishes = [new Date(date)]
    void run()
  }

  function step(by: number) {
    wishes.push(by)
    void run()
  }

  const again = () => step(0)
  // Whoever leaves today open overnight finds the new day in the morning.
  watch(
    () => useServerClockStore().today_r_24h,
    (today, former) => {
      if (isSameDate(first(), former)) goTo(today)
    },
  )
  watch(() => Object.values(options()).join(), again)
  // Somebody has just taken one off, or comes in after all.
  watch(
    () => {
      const { count, withDaysOff } = options()
      if (problem.value || withDaysOff || !days.value.length) return false
      const wanted = chooseDays(first(), count, { isOff, reach: Math.max(...REACHES) })
      return wanted?.join() !== days.value.join()
    },
    (hasChanged) => hasChanged && again(),
  )

  return { days: computed(() => days.value), problem, goTo, step, again }
}
