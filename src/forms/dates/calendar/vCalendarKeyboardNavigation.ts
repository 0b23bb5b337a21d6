import type { ObjectDirective } from 'vue'
import { addMonthsClamped, isDayBefore } from '@/core/dates/calendar'
import { dayAfterKey } from './dayAfterKey'
import { dateOfDayKey, dayKey, monthsBetween } from './dayKey'
import { isMirrored } from '@/ui/isMirrored'

export interface CalendarKeyboardNavigation {
  minDate?: Date
  maxDate?: Date
  /** The month on screen, for tables that show one month at a time. */
  month?: Date
  /** Moves the month on screen; without it only days on screen can be reached. */
  navMonth?: (months: number) => void
  /** Increment it to focus today. */
  goToTodayCount?: number
  onFocusDate?: (date: Date) => void
  onClickDate?: (date: Date) => void
  /** 0 Sunday to 6 Saturday. */
  weekStartDayIndex?: number
  /**
   * Help for screen readers while the table has the focus. It is written to the live region just
   * before the table, since a grid can't contain one.
   */
  caption?: string
}

type Grid = ReturnType<typeof followDays>

const grids = new WeakMap<HTMLElement, Grid>()

/** Keyboard navigation for a table whose day cells have `data-date`, with a roving tabindex. */
export const vCalendarKeyboardNavigation: ObjectDirective<HTMLElement, CalendarKeyboardNavigation> =
  {
    mounted(table, { value }) {
      const grid = followDays(table)
      grids.set(table, grid)
      grid.update(value)
    },
    updated(table, { value }) {
      grids.get(table)?.update(value)
    },
    unmounted(table) {
      grids.get(table)?.stop()
    },
  }

const SCROLLING_KEYS = ['ArrowUp', 'ArrowDown', 'Home', 'End', 'PageUp', 'PageDown', ' ']
/** Selectors for the initial tab stop, in order of preference. */
const ENTRANCES = ['[aria-pressed]', '[aria-selected="true"]', '[aria-current]', '']

function followDays(table: HTMLElement) {
  let options: CalendarKeyboardNavigation = {}
  let listeners: AbortController | undefined
  /** The day in the tab order. After a render its cell may stand for another day. */
  let current: Date | undefined
  /** The day to move to, which may not be rendered yet. */
  let target: { date: Date; focus: boolean } | undefined

  const cellOf = (date: Date | undefined) =>
    date && table.querySelector<HTMLElement>(`[data-date="${dayKey(date)}"]`)
  const cellAt = ({ target }: Event) =>
    target instanceof Element ? target.closest<HTMLElement>('[data-date]') : null
  const dateOf = (cell: HTMLElement) => dateOfDayKey(cell.dataset.date ?? '')

  function update(next: CalendarKeyboardNavigation) {
    const last = options
    options = next
    if (!(table instanceof HTMLTableElement) || !table.querySelector('[data-date]')) {
      console.warn('Element is not a valid calendar')
      return
    }
    listeners ??= listen()

    if (!target && last.goToTodayCount !== undefined && last.goToTodayCount !== next.goToTodayCount)
      target = { date: next.month ?? new Date(), focus: true }
    const months = last.month && next.month ? monthsBetween(last.month, next.month) : 0
    if (!target && current && months)
      target = { date: addMonthsClamped(current, months), focus: false }

    const reached = cellOf(target?.date)
    const entrances = ENTRANCES.map((mark) =>
      table.querySelector<HTMLElement>(`[data-date]${mark}`),
    )
    const stop = reached ?? cellOf(current) ?? entrances.find(Boolean)
    if (stop) putInTabOrder(stop)
    if (!reached || !target) return
    const { focus } = target
    target = undefined
    if (focus) reached.focus()
    else next.onFocusDate?.(dateOf(reached))
  }

  function putInTabOrder(cell: HTMLElement) {
    for (const each of table.querySelectorAll<HTMLElement>('[data-date]'))
      each.tabIndex = each === cell ? 0 : -1
    current = dateOf(cell)
  }

  function listen() {
    const controller = new AbortController()
    const { signal } = controller
    table.addEventListener('keydown', move, { signal })
    table.addEventListener('focusin', enter, { signal })
    table.addEventListener('focusout', leave, { signal })
    table.addEventListener('click', choose, { signal })
    return controller
  }

  // On key down, so that a held key keeps moving.
  function move(event: KeyboardEvent) {
    if (event.ctrlKey || event.altKey || event.metaKey || !current) return
    if (SCROLLING_KEYS.includes(event.key)) event.preventDefault()
    const key = isMirrored(table) ? mirrored(event.key) : event.key
    const { minDate, maxDate, month, navMonth, weekStartDayIndex = 1 } = options
    let day = dayAfterKey(current, { key, shiftKey: event.shiftKey }, weekStartDayIndex)
    if (!day) return
    if (minDate && isDayBefore(day, minDate)) day = minDate
    if (maxDate && isDayBefore(maxDate, day)) day = maxDate
    const cell = cellOf(day)
    if (cell) {
      cell.focus()
    } else if (navMonth) {
      target = { date: day, focus: true }
      navMonth(monthsBetween(month ?? current, day))
    }
  }

  function enter(event: FocusEvent) {
    const cell = cellAt(event)
    if (!cell) return
    showHelp(options.caption ?? '')
    putInTabOrder(cell)
    options.onFocusDate?.(dateOf(cell))
  }

  function leave({ relatedTarget }: FocusEvent) {
    if (!(relatedTarget instanceof Node && table.contains(relatedTarget))) showHelp('')
  }

  function choose(event: MouseEvent) {
    const cell = cellAt(event)
    if (!cell) return
    cell.focus()
    options.onClickDate?.(dateOf(cell))
  }

  function showHelp(text: string) {
    const help = table.previousElementSibling
    // Only on a change, or screen readers would repeat it for each day.
    if (help?.matches('[aria-live]') && help.textContent !== text) help.textContent = text
  }

  return { update, stop: () => listeners?.abort() }
}

function mirrored(key: string): string {
  if (key === 'ArrowLeft') return 'ArrowRight'
  return key === 'ArrowRight' ? 'ArrowLeft' : key
}
