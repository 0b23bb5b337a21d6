/*
 * Turns the keys of a calendar grid into steps between days: arrows by a day or a week, Home and
 * End to the edges of the week, and the page keys by a month, or by a year with Shift. It keeps no
 * state and knows no bounds.
 */
import {
  addDays,
  addMonthsClamped,
  getFirstDayOfWeek,
  getLastDayOfWeek,
} from '@/core/dates/calendar'

/** The day that a key press moves to from `day`; undefined for other keys. */
export function dayAfterKey(
  day: Date,
  { key, shiftKey }: { key: string; shiftKey: boolean },
  weekStartDayIndex: number,
): Date | undefined {
  switch (key) {
    case 'ArrowLeft':
      return addDays(day, -1)
    case 'ArrowRight':
      return addDays(day, 1)
    case 'ArrowUp':
      return addDays(day, -7)
    case 'ArrowDown':
      return addDays(day, 7)
    case 'Home':
      return getFirstDayOfWeek(day, weekStartDayIndex)
    case 'End':
      return getLastDayOfWeek(day, weekStartDayIndex)
    case 'PageUp':
      // Clamping keeps the step within the target month: from 31 March it leads to the last day of
      // February, not into March again.
      return addMonthsClamped(day, shiftKey ? -12 : -1)
    case 'PageDown':
      return addMonthsClamped(day, shiftKey ? 12 : 1)
    default:
      return undefined
  }
}
