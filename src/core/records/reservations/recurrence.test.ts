/*
 * Checks that the weekday flags and the `repeaton` mask stay in step, and which fields the
 * constructor derives from the end date.
 */
import { expect, test, vi } from 'vitest'
import { computed, reactive } from 'vue'
import { RECURRENCE_TYPES } from '@/core/codes'
import { ReservationRecurrence } from './recurrence'

test('weekday flags are views of one mask, also for Vue', () => {
  const recurrence = reactive(
    new ReservationRecurrence({ recurrencetype: RECURRENCE_TYPES.WEEKLY, repeaton: 10 }),
  )
  // 10 is Monday's 2 plus Wednesday's 8. The computed value must notice a change of the mask
  // although it reads just the flags.
  const days = computed(() => [recurrence.repeatonmonday, recurrence.repeatonwednesday])
  expect(days.value).toEqual([true, true])
  recurrence.repeatonmonday = true
  expect(recurrence.repeaton).toBe(10)
  recurrence.repeatonmonday = false
  expect(recurrence.repeaton).toBe(8)
  expect(days.value).toEqual([false, true])
})

test('without repetition the weekday fields follow the end', () => {
  const sunday = new Date(2024, 2, 31)
  // Sunday is day 0 for Date, hence mask 1 << 0 = 1 but weekday 7. The given 64 and 3 are
  // overwritten.
  expect(new ReservationRecurrence({ endby: sunday, repeaton: 64, day: 3 })).toMatchObject({
    repeaton: 1,
    day: 31,
    week: 5,
    weekday: 7,
    month: 3,
  })
  const monthly = { recurrencetype: RECURRENCE_TYPES.MONTHLY, endby: sunday, day: 3, week: 2 }
  expect(new ReservationRecurrence(monthly)).toMatchObject({ day: 3, week: 2, month: 1 })

  vi.useFakeTimers({ now: new Date(2024, 2, 6, 15) })
  // 6 March 2024 is a Wednesday: 1 << 3 = 8.
  expect(new ReservationRecurrence()).toMatchObject({ endby: new Date(2024, 2, 6), repeaton: 8 })
  vi.useRealTimers()
})
