/*
 * Tests the toast container together with the real store and overlay: the queue and its timing,
 * the focus, the pointer, panels and the position on the page. Before each test, fake timers are
 * installed and the container is mounted beside a panel that `isOpen` switches. Tests then add
 * toasts to the store, let time pass with `pass`, and read the current toast with `shown`.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent, type Locator } from 'vitest/browser'
import { h, nextTick, ref, shallowRef } from 'vue'
import { TOAST_TYPES } from '@/ui/toasts/toastTypes'
import { show } from '@/core/testing'
import { useOverlay } from '../dialogs/useOverlay'
import ToastContainer from './ToastContainer.vue'
import { useToastStore, type Toast } from './toastStore'

const saved = { type: TOAST_TYPES.RESERVATION_SAVED, message: '7', reservationId: '7' }

let area: Locator
/** Whether the test's overlay is open. */
const isOpen = ref(false)

beforeEach(async () => {
  vi.useFakeTimers()
  // Shared by all tests, so a panel left open by one must not reach the next.
  isOpen.value = false
  area = await show({
    setup() {
      const panel = shallowRef<HTMLElement | null>(null)
      // The element exists only while `isOpen` is true, which opens and closes the overlay.
      useOverlay({ element: () => panel.value, keepsFocus: () => false })
      return () => [
        h(
          ToastContainer,
          { strings: { close: 'Close', increment: '+' } },
          { 'custom-toast': ({ params }: { params: Toast }) => h('p', `Saved: ${params.message}`) },
        ),
        isOpen.value && h('div', { ref: panel }),
      ]
    },
  })
})

/** The text of the current toast, ignoring one that is leaving. */
const shown = () =>
  area.element().querySelector('p:not(.toast-leave-active *)')?.textContent?.trim()

async function pass(seconds: number) {
  // Moves the fake clock, then lets Vue render what the timers changed.
  vi.advanceTimersByTime(seconds * 1000)
  await nextTick()
}

test('toasts are shown one after the other, for ten seconds each', async () => {
  const toast = useToastStore()
  for (const message of ['One', 'Two', 'Three']) toast.addMessage(message)
  await nextTick()
  expect(shown()).toBe('One')
  await expect.element(area.getByRole('button', { name: '+2' })).toBeVisible()
  await pass(9.9)
  expect(shown()).toBe('One')
  await pass(0.2)
  expect(shown()).toBe('Two')

  await pass(5)
  // The button skips the rest of Two's time, and Three gets its full ten seconds.
  await area.getByRole('button', { name: '+1' }).click()
  expect(shown()).toBe('Three')
  await pass(9.9)
  expect(shown()).toBe('Three')
  await pass(0.2)
  expect(toast.toastsList).toEqual([])
})

test('who closes toasts by keyboard goes on at the next one, then where they were', async () => {
  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  const toast = useToastStore()
  toast.addMessage('One')
  toast.addMessage('Two')
  await nextTick()
  const close = () =>
    area.element().querySelector<HTMLElement>('[aria-label="Close"]:not(.toast-leave-active *)')

  close()?.focus()
  await userEvent.keyboard('{Enter}')
  expect(shown()).toBe('Two')
  expect(document.activeElement).toBe(close())
  await userEvent.keyboard('{Enter}')
  expect(shown()).toBeUndefined()
  // The field had the focus before the toasts did, so it gets it back after the last one.
  expect(document.activeElement).toBe(field)
})

test('the pointer holds a toast, and the next one comes although it never left', async () => {
  const toast = useToastStore()
  toast.addMessage('Held')
  toast.addMessage('Next')
  await nextTick()
  const card = area.getByText('Held').first().element().parentElement
  async function point(event: string) {
    // A `PointerEvent` made like this doesn't bubble, so it has to be sent to the card itself.
    card?.dispatchEvent(new PointerEvent(event))
    await nextTick()
  }
  await point('pointerenter')
  await pass(60)
  expect(shown()).toBe('Held')
  // After the pointer leaves, the time starts again in full: the toast is still there 9.9 seconds
  // later.
  await point('pointerleave')
  await pass(9.9)
  expect(shown()).toBe('Held')

  await point('pointerenter')
  // Held goes without a `pointerleave`. The pause is tied to that toast, so the timer of Next runs
  // all the same.
  toast.removeFirstMessage()
  await nextTick()
  expect(shown()).toBe('Next')
  await pass(10.1)
  expect(toast.toastsList).toEqual([])
})

test('a kind of toast can be taken away, waiting or shown', async () => {
  const toast = useToastStore()
  toast.addMessage('Plain')
  toast.addToast(saved)
  toast.removeToast(TOAST_TYPES.RESERVATION_SAVED)
  // The second call finds no such toast and must leave the plain one alone.
  toast.removeToast(TOAST_TYPES.RESERVATION_SAVED)
  await nextTick()
  expect(toast.toastsList).toMatchObject([{ message: 'Plain' }])

  toast.resetCache()
  toast.addToast(saved)
  await nextTick()
  expect(shown()).toBe('Saved: 7')
  toast.removeToast(TOAST_TYPES.RESERVATION_SAVED)
  await nextTick()
  expect(shown()).toBeUndefined()
})

/**
 * The event doesn't bubble, so a listener on the document or window gets it only in the capture
 * phase.
 */
const press = () => document.body.dispatchEvent(new PointerEvent('pointerdown'))

test('toasts make way for a panel, and only a failure comes back for the rest of its time', async () => {
  const toast = useToastStore()
  toast.addMessage('Failed')
  toast.addSuccess('Deleted')
  toast.addToast(saved)
  await nextTick()
  await pass(3)
  // Without a press noted before the panel opens, `makeWay` would have no earlier toasts to clear.
  press()
  isOpen.value = true
  await nextTick()
  await pass(60)
  expect(shown()).toBeUndefined()

  // This one arrives after the press, so it isn't among those set aside.
  toast.addMessage('From the panel')
  await nextTick()
  expect(shown()).toBe('From the panel')
  await pass(10.1)

  isOpen.value = false
  await nextTick()
  // Failed had been shown for 3 of its 10 seconds, so 7 are left: it is there after 6.9 and gone
  // after 7.1.
  await pass(6.9)
  expect(shown()).toBe('Failed')
  await pass(0.2)
  expect(toast.toastsList).toEqual([])
})

test('a toast stays if it came with the panel, or is held', async () => {
  const toast = useToastStore()
  toast.addToast(saved)
  // Holds the saved toast as hovering would; otherwise its type would have it dismissed when the
  // panel opens.
  toast.pauseTimer(true)
  press()
  toast.addMessage('Why it opens')
  isOpen.value = true
  await nextTick()
  expect(shown()).toBe('Saved: 7')
  toast.removeFirstMessage()
  await nextTick()
  expect(shown()).toBe('Why it opens')
})

// Each offset is the lower edge of the bars plus a gap of 12: 100 + 12, then 3 × 40 + 12. The
// plain header and search count only because the page doesn't scroll. The last element is as high
// as the window, so it is no bar.
test.each([
  ['a head that sticks', '<header style="position: sticky; top: 0; height: 100px"></header>', 112],
  [
    'a head, a search and the heads of columns',
    `<header style="height: 40px"></header><div role="search" style="height: 40px"></div>
     <div style="position: sticky; top: 0; height: 40px"></div>`,
    132,
  ],
  ['no column that sticks', '<div style="position: fixed; inset: 0"></div>', 12],
])('toasts stand below %s', async (_, html, top) => {
  const bars = document.createElement('div')
  bars.innerHTML = html
  document.body.prepend(bars)
  onTestFinished(() => bars.remove())
  useToastStore().addMessage('Below')
  await nextTick()
  await nextTick()
  expect(area.element().querySelector('.toast-area')?.getBoundingClientRect().top).toBe(top)
})
