/*
 * Drives the date header with buttons, keys and pointer events, and checks which date it reports.
 * A small reactive object plays the parent: it takes each reported date and hands it back as the
 * selected one. The clock stands still on a Wednesday, so the days around today are known, while
 * timers stay real. Container sizes are set in the store after rendering, and the header has to
 * follow them.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, reactive } from 'vue'
import { WINDOW_HEIGHT, WINDOW_WIDTH } from '@/ui/windowSize'
import { addDays } from '@/core/dates/calendar'
import { expectAccessible, serve, show } from '@/core/testing'
import { useGuiStore } from '@/ui/guiStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import AgendaDateHeader from './AgendaDateHeader.vue'

/**
 * Months count from 0, so this is 15 April.
 */
const WEDNESDAY = new Date(2026, 3, 15)

afterEach(() => vi.useRealTimers())

async function showHeader(selectedDate = WEDNESDAY) {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 3, 15, 10) })
  serve('getuserstatus', [])
  // The mock both records the call and stores the date. As the render function passes this object
  // on, the header is rendered again with its new date.
  const props = reactive({
    selectedDate,
    weekStartDayIndex: 1,
    onSelectDate: vi.fn((date: Date) => (props.selectedDate = date)),
  })
  // The modal root is rendered alongside because the calendar opens as a dialog.
  const shown = await show(() => [h(AgendaDateHeader, props), h(ModalRoot)])
  return { shown, props }
}

test.for([
  { width: WINDOW_WIDTH.MOBILE, steps: [] },
  { width: WINDOW_WIDTH.TABLET, steps: [-7, -1, 1, 7] },
  { width: WINDOW_WIDTH.SMALL_LAPTOP, steps: [-1, 1] },
  { width: WINDOW_WIDTH.LAPTOP, steps: [-7, -1, 1, 7] },
])('a page of width $width has buttons that go $steps days', async ({ width, steps }) => {
  const { shown, props } = await showHeader()
  useGuiStore().containerWidth = width
  const buttons = shown.getByRole('button', { name: /^(Previous|Next)/ })
  await expect.poll(() => buttons.elements().length).toBe(steps.length)
  for (const [index, days] of steps.entries()) {
    // Each button starts from Wednesday again, otherwise the steps would add up.
    props.selectedDate = WEDNESDAY
    await buttons.nth(index).click()
    expect(props.selectedDate).toEqual(addDays(WEDNESDAY, days))
  }
})

test('keys move through the week, and choose a day only when asked to', async () => {
  const { shown, props } = await showHeader()
  await shown.getByRole('option', { selected: true }).click()
  const thursday = shown.getByRole('option', { name: 'Thursday' })
  // Each attempt presses the key once more, until Friday has the focus. From Wednesday that takes
  // two presses, and one press back then leads to Thursday.
  await expect
    .poll(async () => {
      await userEvent.keyboard('{ArrowRight}')
      return shown.getByRole('option', { name: 'Friday' }).element() === document.activeElement
    })
    .toBe(true)
  await userEvent.keyboard('{ArrowLeft}')
  await expect.element(thursday).toHaveFocus()
  // Moving the focus has not changed the date yet; Enter does so.
  expect(props.selectedDate).toEqual(WEDNESDAY)
  await userEvent.keyboard('{Enter}')
  expect(props.selectedDate).toEqual(addDays(WEDNESDAY, 1))
})

test('the calendar opens at the chosen day, and is left by keyboard, press or pull', async () => {
  // A Thursday. PageDown leads to 1 November, a Sunday, and as weeks begin on Monday here, End
  // stays on that day.
  const { shown, props } = await showHeader(new Date(2026, 9, 1))
  useGuiStore().containerHeight = WINDOW_HEIGHT.TALL
  const open = () =>
    shown
      .getByRole('button', { name: /Show calendar/ })
      .first()
      .click()
  const calendar = page.getByRole('dialog', { name: 'Calendar' })
  await open()
  const chosen = calendar.getByRole('gridcell', { selected: true })
  await expect.element(chosen).toHaveFocus()
  await expect.element(chosen).toBeInViewport()
  await expectAccessible(calendar)

  // PageDown goes to the same day of the next month, End to the last day of that week.
  await userEvent.keyboard('{PageDown}{End}{Enter}')
  await expect.element(calendar).not.toBeInTheDocument()
  expect(props.selectedDate).toEqual(new Date(2026, 10, 1))

  await open()
  await calendar.getByRole('button', { name: 'Go to today' }).click()
  // Several months have a 15th. The calendar begins with this week, so the first one is today.
  const today = calendar.getByRole('gridcell', { name: '15' }).first()
  await expect.element(today).toHaveFocus()
  // The one call is that of Enter before. Going to today moves the focus without choosing the day.
  expect(props.onSelectDate).toHaveBeenCalledOnce()
  // The focus stops at the first day of this week.
  await userEvent.keyboard('{ArrowUp}')
  // A week above the 15th would be 8 April, which is no longer offered, so the focus lands on
  // Monday the 13th.
  await expect.element(calendar.getByRole('gridcell', { name: '13' }).first()).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  await expect.element(calendar).not.toBeInTheDocument()
})

test.for([
  { by: 49, isOpen: false },
  { by: 50, isOpen: true },
  { by: -50, isOpen: true },
  { by: -51, isOpen: false },
])('the calendar’s bar, let go after $by px', async ({ by, isOpen }) => {
  const { shown } = await showHeader()
  useGuiStore().containerHeight = WINDOW_HEIGHT.TALL
  await shown.getByRole('button', { name: /Show calendar/ }).click()
  const calendar = page.getByRole('dialog', { name: 'Calendar' })
  const handle = calendar.getByRole('button', { name: 'Show calendar' })
  await expect.element(handle).toBeVisible()
  // Events made by hand give the exact distance. They share one pointer id, so that they form a
  // single gesture.
  const point = (type: string, clientY: number) =>
    handle
      .element()
      .dispatchEvent(
        new PointerEvent(type, { clientY, isPrimary: true, pointerId: 1, bubbles: true }),
      )
  point('pointerdown', 500)
  point('pointermove', 500 + by)
  point('pointerup', 500 + by)
  // A calendar that stays open gives nothing to wait for, so a fixed pause lets a possible closing
  // happen first.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(calendar.elements()).toHaveLength(isOpen ? 1 : 0)
})
