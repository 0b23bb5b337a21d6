import { computed, ref, shallowRef, watch } from 'vue'
import { atMost } from '@/core/atMost'
import { addDays, isSameDate, startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { useUserstatusStore } from '@/people/userstatusStore'
import { useHeaderDateManagerStore } from '@/reservations/day/headerDateManagerStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { chooseDays, isDayOff } from './chooseDays'

/** How many days to search for working days. The first range is usually enough. */
const REACHES = [14, 60]

/** The days shown as columns, and the navigation between them. */
export function useShownDays(options: () => { count: number; withDaysOff: boolean }) {
  const userstatus = useUserstatusStore()
  const header = useHeaderDateManagerStore()
  const days = shallowRef<WallClock[]>([])
  /** Why days off couldn't be filtered out. */
  const problem = ref<'unreadable' | 'none-found'>()

  /** Queued navigations: a date, or an offset in days from the first day shown at that point. */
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
        // `goTo` has replaced the queue meanwhile, so drop this result.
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
    // Always a new object, so that `run` notices that the navigation in progress is superseded.
    wishes = [new Date(date)]
    void run()
  }

  function step(by: number) {
    wishes.push(by)
    void run()
  }

  const again = () => step(0)
  // At midnight, move to the new day if the first column was today.
  watch(
    () => useServerClockStore().today_r_24h,
    (today, former) => {
      if (isSameDate(first(), former)) goTo(today)
    },
  )
  watch(() => Object.values(options()).join(), again)
  // Choose the days again when a status change turns a working day into a day off, or back.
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
