import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref, withDirectives } from 'vue'
import { show } from '@/core/testing'
import ModalDialog from '../dialogs/ModalDialog.vue'
import ToggleDropdown from '../menus/ToggleDropdown.vue'
import { useModalStore } from '../modalStore'
import ModalRoot from './ModalRoot.vue'
import SlideUpPanel from './SlideUpPanel.vue'
import { useSlideUpNavigatorStore } from './slideUpNavigatorStore'
import { vRegisterSlideUp } from './vRegisterSlideUp'

/** Mounts a render function together with `ModalRoot`. */
function showPage(draw: () => unknown) {
  return show(defineComponent({ render: () => [draw(), h(ModalRoot)] }))
}

function panel(slideUp: string, props: object = {}, content?: unknown) {
  return h(SlideUpPanel, { slideUp, title: slideUp, ...props }, () => content)
}

const dialog = (name: string) => page.getByRole('dialog', { name })
const isScrollLocked = () => document.documentElement.style.overflow === 'hidden'

/** Waits for running animations: a panel that is still entering closes without an animation. */
async function settle() {
  await vi.waitFor(() =>
    expect(document.getAnimations().filter(({ playState }) => playState === 'running')).toEqual([]),
  )
  await new Promise((resolve) => setTimeout(resolve, 60))
}

test('Escape closes a dialog over a panel over a panel one by one, and the focus goes back', async () => {
  const hasDialog = ref(false)
  await showPage(() => [
    h('button', { onClick: () => useSlideUpNavigatorStore().push('First') }, 'Open'),
    panel('First', {}, h('button', { onClick: () => navigator.push('Second') }, 'Further')),
    panel('Second', {}, h('button', { onClick: () => (hasDialog.value = true) }, 'Ask')),
    hasDialog.value &&
      h(ModalDialog, { 'aria-label': 'Sure?', onClose: () => (hasDialog.value = false) }, () =>
        h('button', 'Yes'),
      ),
  ])
  const navigator = useSlideUpNavigatorStore()
  for (const name of ['Open', 'Further', 'Ask']) {
    await page.getByRole('button', { name }).click()
    await settle()
  }
  await expect.element(page.getByRole('button', { name: 'Yes' })).toHaveFocus()
  expect(useModalStore().modalOpen).toBe(true)

  await userEvent.keyboard('{Escape}')
  await expect.element(dialog('Sure?')).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: 'Ask' })).toHaveFocus()
  expect(navigator.stack).toEqual(['First', 'Second'])
  expect(useModalStore().modalOpen).toBe(false)
  expect(isScrollLocked()).toBe(true)

  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: 'Further' })).toHaveFocus()
  expect(navigator.stack).toEqual(['First'])
  expect(isScrollLocked()).toBe(true)

  await settle()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: 'Open' })).toHaveFocus()
  await expect.poll(isScrollLocked).toBe(false)
})

test('a double tap opens a panel, and presses nothing in it', async () => {
  await showPage(() => [
    h('button', { onClick: () => useSlideUpNavigatorStore().push('First') }, 'Open'),
    panel('First'),
  ])
  await page.getByRole('button', { name: 'Open' }).dblClick()
  await settle()
  await expect.element(dialog('First')).toBeVisible()
})

test('a double tap closes a panel, and presses nothing under it', async () => {
  const style = 'position: fixed; inset: 0 auto auto 0; width: 99px; height: 99px'
  const book = vi.fn()
  const close = () => useSlideUpNavigatorStore().pop()
  await showPage(() => [
    h('button', { style, onClick: book }, 'Book'),
    panel('First', {}, h('button', { style, onClick: close }, 'Done')),
  ])
  useSlideUpNavigatorStore().push('First')
  await settle()
  // As on phones that don't count taps.
  const finger = { detail: 1, pointerType: 'touch', bubbles: true, cancelable: true }
  const tap = (clientX = 50) =>
    document
      .elementFromPoint(clientX, 50)
      ?.dispatchEvent(new PointerEvent('click', { ...finger, clientX, clientY: 50 }))
  tap()
  await expect.element(dialog('First')).not.toBeInTheDocument()
  tap()
  expect(book).not.toHaveBeenCalled()
  // After a press elsewhere, it is no double tap.
  tap(200)
  tap()
  expect(book).toHaveBeenCalledOnce()
})

test('a long text scrolls by keyboard', async () => {
  const text = h('p', { style: 'height: 3000px' }, 'Terms')
  await showPage(() => panel('First', {}, text))
  useSlideUpNavigatorStore().push('First')
  await settle()
  await userEvent.keyboard('{Tab}{Tab}{PageDown}')
  await expect
    .poll(() => page.getByText('Terms').element().parentElement?.scrollTop)
    .toBeGreaterThan(0)
})

test('an open menu in a panel takes Escape for itself', async () => {
  const strings = { text: 'Fix', toggle: 'Toggle', close: 'Fixes' }
  await showPage(() =>
    panel(
      'First',
      {},
      h(ToggleDropdown, { strings }, () => 'Another room'),
    ),
  )
  const navigator = useSlideUpNavigatorStore()
  navigator.push('First')
  await settle()
  await page.getByRole('button', { name: 'Fix' }).click()
  await expect.element(page.getByText('Another room')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByText('Another room')).not.toBeVisible()
  await settle()
  expect(navigator.stack).toEqual(['First'])
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => navigator.stack).toEqual([])
})

test('a panel that finishes closing under a new one takes away only itself', async () => {
  await showPage(() => [panel('First'), panel('Second')])
  const navigator = useSlideUpNavigatorStore()
  navigator.push('First')
  await expect.element(dialog('First')).toBeVisible()
  await settle()
  await userEvent.keyboard('{Escape}')
  navigator.push('Second')
  await expect.poll(() => navigator.stack).toEqual(['Second'])
  await expect.element(dialog('Second')).toBeVisible()
})

test('an owner hears once that its panel closed, however it was closed', async () => {
  const toggle = vi.fn()
  const back = vi.fn(() => useSlideUpNavigatorStore().pop())
  await showPage(() => panel('First', { onToggleSwitch: toggle, onCloseOrBack: back }))
  const navigator = useSlideUpNavigatorStore()

  navigator.push('First')
  await expect.element(dialog('First')).toBeVisible()
  navigator.popAll()
  await expect.poll(() => toggle.mock.calls).toEqual([[false]])
  expect(back).not.toHaveBeenCalled()

  navigator.push('First')
  await expect.element(dialog('First')).toBeVisible()
  await settle()
  await page.getByRole('button', { name: 'Close', exact: true }).dblClick()
  await expect.poll(() => toggle.mock.calls).toEqual([[false], [false]])
  expect(back).toHaveBeenCalledTimes(1)
})

test('names go with the pages that pushed them, also from under other panels', async () => {
  const isOpen = ref(true)
  const isPageThere = ref(true)
  await showPage(() => [
    isOpen.value && withDirectives(h('div', panel('First')), [[vRegisterSlideUp, 'First']]),
    isPageThere.value && panel('Second'),
  ])
  const navigator = useSlideUpNavigatorStore()
  navigator.push('Second')
  isOpen.value = false
  await expect.poll(() => navigator.stack).toEqual(['Second'])
  // Otherwise the top panel would slide in a second time.
  expect(navigator.direction).toBe('forward')
  isPageThere.value = false
  await expect.poll(() => navigator.stack).toEqual([])
  expect(isScrollLocked()).toBe(false)
})

test.for([
  { distance: 50, stack: ['First'] },
  { distance: -80, stack: ['First'] },
  { distance: 51, stack: [] },
])('dragged by $distance px', async ({ distance, stack }) => {
  await showPage(() => panel('First'))
  const navigator = useSlideUpNavigatorStore()
  navigator.push('First')
  await expect.element(dialog('First')).toBeVisible()
  await settle()
  const handle = page.getByRole('button', { name: 'Close all' }).last().element()
  const point = (clientY: number) => ({ clientY, isPrimary: true, pointerId: 1, bubbles: true })
  handle.dispatchEvent(new PointerEvent('pointerdown', point(100)))
  handle.dispatchEvent(new PointerEvent('pointermove', point(100 + distance)))
  handle.dispatchEvent(new PointerEvent('pointerup', point(100 + distance)))
  // Releasing a mouse also fires a click, which would close all panels.
  handle.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
  await settle()
  expect(navigator.stack).toEqual(stack)
  const offset = document.documentElement.style.getPropertyValue('--pagination-slide-up-transform')
  expect(offset || '0px').toBe('0px')
})
