import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref, type VNode } from 'vue'
import { show } from '@/core/testing'
import SwipeToNeighbour from './SwipeToNeighbour.vue'

async function showPage(given: { dir?: string; canGo?: (step: number) => boolean } = {}) {
  const onGo = vi.fn()
  const element = ref<HTMLElement | null>(null)
  const neighbour = (): VNode =>
    h(
      SwipeToNeighbour,
      { page: element.value, threshold: 0.4, canGo: given.canGo ?? (() => true), onGo },
      { default: ({ step }: { step: number }) => `neighbour ${step}` },
    )
  const style = 'position: relative; width: 200px; height: 50px'
  const shown = await show(
    defineComponent({
      render: () =>
        h('div', { dir: given.dir, style: 'width: 200px' }, [
          h('div', { ref: element, style }, ['page', neighbour()]),
        ]),
    }),
  )
  await expect.poll(() => element.value).toBeTruthy()
  /** Touches what lies there. The neighbour is inert, so a touch goes through it. */
  const point = (type: string, clientX: number) =>
    document
      .elementFromPoint(clientX, 25)
      ?.dispatchEvent(
        new PointerEvent(type, { clientX, isPrimary: true, pointerId: 1, bubbles: true }),
      )
  return { shown, onGo, element, point }
}

test.for([
  { name: 'on', by: -90, step: 1 },
  { name: 'back', by: 90, step: -1 },
  { name: 'on, where one reads from the right', by: 90, step: 1, dir: 'rtl' },
  { name: 'not far enough', by: -70 },
  { name: 'where it ends', by: -90, canGo: () => false },
])('a finger pulls in a neighbour: $name', async ({ by, step, ...given }) => {
  const { shown, onGo, element, point } = await showPage(given)
  point('pointerdown', 100)
  point('pointermove', 100 + by)
  if (step) await expect.element(shown.getByText(`neighbour ${step}`)).toBeInTheDocument()
  point('pointerup', 100 + by)
  await expect.poll(() => element.value?.style.translate).toBe('')
  expect(onGo.mock.calls).toEqual(step ? [[step]] : [])
})

test('a second swipe doesn’t wait for the first', async () => {
  const { onGo, point } = await showPage()
  for (let swipe = 0; swipe < 2; swipe++) {
    point('pointerdown', 150)
    point('pointermove', 50)
    point('pointerup', 50)
  }
  expect(onGo).toHaveBeenCalledOnce()
  await expect.poll(() => onGo.mock.calls.length).toBe(2)
})
