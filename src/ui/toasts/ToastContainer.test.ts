import { beforeEach, expect, test, vi } from 'vitest'
import { userEvent, type Locator } from 'vitest/browser'
import { h, nextTick } from 'vue'
import { TOAST_TYPES } from '@/ui/toasts/toastTypes'
import { show } from '@/core/testing'
import ToastContainer from './ToastContainer.vue'
import { useToastStore } from './toastStore'

let area: Locator

beforeEach(async () => {
  vi.useFakeTimers()
  area = await show(
    ToastContainer,
    { strings: { close: 'Close', increment: '+' } },
    {
      'custom-toast': ({ params }: { params: { message: string } }) =>
        h('p', `Saved: ${params.message}`),
    },
  )
})

/** What stands in the toast that has not begun to leave. */
const shown = () =>
  area.element().querySelector('p:not(.toast-leave-active *)')?.textContent?.trim()

/** Seconds pass. */
async function pass(seconds: number) {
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
  expect(document.activeElement).toBe(field)
})

test('the pointer holds a toast, and the next one comes although it never left', async () => {
  const toast = useToastStore()
  toast.addMessage('Held')
  toast.addMessage('Next')
  await nextTick()
  const card = area.getByText('Held').first().element().parentElement
  async function point(event: string) {
    card?.dispatchEvent(new PointerEvent(event))
    await nextTick()
  }
  await point('pointerenter')
  await pass(60)
  expect(shown()).toBe('Held')
  await point('pointerleave')
  await pass(9.9)
  expect(shown()).toBe('Held')

  await point('pointerenter')
  toast.removeFirstMessage()
  await nextTick()
  expect(shown()).toBe('Next')
  await pass(10.1)
  expect(toast.toastsList).toEqual([])
})

test('a kind of toast can be taken away, waiting or shown', async () => {
  const toast = useToastStore()
  const saved = { type: TOAST_TYPES.RESERVATION_SAVED, message: '7', reservationId: '7' }
  toast.addMessage('Plain')
  toast.addToast(saved)
  toast.removeToast(TOAST_TYPES.RESERVATION_SAVED)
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

test('toasts leave the heads of pages and panels free', async () => {
  const head = document.createElement('header')
  Object.assign(head.style, { position: 'sticky', top: 0, height: '100px', background: 'white' })
  document.body.prepend(head)
  useToastStore().addMessage('Below')
  await nextTick()
  await nextTick()
  const top = () => area.getByText('Below').first().element().getBoundingClientRect().top
  expect(top()).toBeGreaterThan(100)
})
