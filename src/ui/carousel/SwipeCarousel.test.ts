import { expect, test, vi } from 'vitest'
import type { Locator } from 'vitest/browser'
import { defineComponent, h, nextTick, reactive } from 'vue'
import { show } from '@/core/testing'
import SwipeCarousel from './SwipeCarousel.vue'

interface Scope {
  left: unknown
  right: unknown
  center: unknown
  isEndCard: boolean
}

async function showCarousel(given: Record<string, unknown>) {
  const onUpdate = vi.fn()
  const props = reactive({ onUpdate, ...given })
  let scope: Scope | undefined
  const shown = await show(
    defineComponent({
      render: () =>
        h(SwipeCarousel, props, {
          default: (given: Scope) => {
            scope = given
            return h('button', 'Card')
          },
        }),
    }),
  )
  const cards = () => scope && [scope.left, scope.isEndCard ? 'end' : scope.center, scope.right]
  return { props, cards, onUpdate, card: shown.getByRole('button', { name: 'Card' }) }
}

async function swipe(card: Locator, distance: number) {
  const point = (clientX: number) => ({ clientX, isPrimary: true, pointerId: 1, bubbles: true })
  const element = card.element()
  element.dispatchEvent(new PointerEvent('pointerdown', point(200)))
  element.dispatchEvent(new PointerEvent('pointermove', point(200 + distance)))
  element.dispatchEvent(new PointerEvent('pointerup', point(200 + distance)))
  await nextTick()
}

test.for([
  { name: 'in the middle', list: [1, 2, 3], currentId: 2, cards: [1, 2, 3] },
  { name: 'texts that read as numbers', list: ['4', '5'], currentId: '4', cards: [false, 4, 5] },
  { name: 'not in the list', list: [1, 2], currentId: 9, cards: [false, 9, 1] },
  { name: 'the last', list: [1, 2], currentId: 2, cards: [1, 2, false] },
  {
    name: 'the last before an end card',
    list: [1],
    currentId: 1,
    end: true,
    cards: [false, 1, true],
  },
])('neighbours of one $name', async ({ list, currentId, end, cards }) => {
  const carousel = await showCarousel({ displayList: list, currentId, hasEndCard: end })
  expect(carousel.cards()).toEqual(cards)
})

test('a swipe asks for the neighbour, and moves nothing by itself', async () => {
  const { props, card, cards, onUpdate } = await showCarousel({
    list: [1, 2, 3],
    currentId: 2,
    locationsFloorplanId: { 3: 30 },
  })
  await swipe(card, -15)
  expect(onUpdate).not.toHaveBeenCalled()
  await swipe(card, -25)
  await swipe(card, 25)
  expect(onUpdate.mock.calls).toEqual([
    [{ id: 3, floorplanid: 30 }],
    [{ id: 1, floorplanid: undefined }],
  ])
  expect(cards()).toEqual([1, 2, 3])

  Object.assign(props, { currentId: 3 })
  await nextTick()
  await swipe(card, -25)
  Object.assign(props, { disablePan: true })
  await nextTick()
  await swipe(card, 25)
  expect(onUpdate).toHaveBeenCalledTimes(2)
})

test('the end card follows the last item, until more items have come', async () => {
  const { props, card, cards, onUpdate } = await showCarousel({
    displayList: [1, 2],
    currentId: 2,
    hasEndCard: true,
  })
  await swipe(card, -25)
  expect(cards()).toEqual([2, 'end', false])
  expect(onUpdate).not.toHaveBeenCalled()
  await swipe(card, 25)
  expect(cards()).toEqual([1, 2, true])
  await swipe(card, -25)
  Object.assign(props, { displayList: [1, 2, 3] })
  await nextTick()
  expect(cards()).toEqual([1, 2, 3])
})

test('in a right-to-left language the next item is on the left', async () => {
  const { card, onUpdate } = await showCarousel({ list: [1, 2, 3], currentId: 2, dir: 'rtl' })
  await swipe(card, 25)
  expect(onUpdate).toHaveBeenCalledExactlyOnceWith({ id: 3, floorplanid: undefined })
})
