import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref, type VNodeRef } from 'vue'
import { show } from '@/core/testing'
import { useGuiStore } from '../guiStore'
import { useModalStore } from '../modalStore'
import ModalRoot from '../panels/ModalRoot.vue'
import { useSlideUpNavigatorStore } from '../panels/slideUpNavigatorStore'
import type { AnchorLoop } from './anchorLoop'
import PopoverAnchor from './PopoverAnchor.vue'
import ResponsivePopover from './ResponsivePopover.vue'

async function showMenu({ isMobile = false, isPaused = false } = {}) {
  const isOpen = ref(false)
  const close = vi.fn(() => (isOpen.value = false))
  await show(
    defineComponent({
      setup() {
        useGuiStore().isMobile = isMobile
        return () => [
          h('button', { style: 'position: fixed; inset: auto 0 0 auto' }, 'Elsewhere'),
          h(PopoverAnchor, null, {
            default: ({ hook, loop }: { hook: VNodeRef; loop?: AnchorLoop }) => [
              h(
                'button',
                {
                  ref: hook,
                  style: 'position: fixed; inset: 500px auto auto 50px',
                  onClick: () => (isOpen.value = !isOpen.value),
                },
                'Menu',
              ),
              isOpen.value &&
                h(
                  ResponsivePopover,
                  {
                    slideUp: 'Menu',
                    title: 'Sort by',
                    anchorLoop: loop,
                    pauseFocusTrap: isPaused,
                    onToggleSwitch: close,
                  },
                  () => h('div', { style: 'height: 2000px' }, h('button', 'Name')),
                ),
            ],
          }),
          h(ModalRoot),
        ]
      },
    }),
  )
  const anchor = page.getByRole('button', { name: 'Menu' })
  await anchor.click()
  const dialog = page.getByRole('dialog', { name: 'Sort by' })
  await expect.element(dialog).toBeVisible()
  return { anchor, dialog, close }
}

test('a popover holds the focus, keeps to the space there is, and goes at a press elsewhere', async () => {
  const { anchor, dialog, close } = await showMenu()
  await expect.element(page.getByRole('button', { name: 'Name' })).toHaveFocus()
  expect(useModalStore().modalOpen).toBe(true)
  expect(useSlideUpNavigatorStore().isEmpty).toBe(true)
  await expect
    .poll(() => dialog.element().getBoundingClientRect().bottom)
    .toBeLessThanOrEqual(window.innerHeight)

  await page.getByRole('button', { name: 'Elsewhere' }).click()
  await expect.element(dialog).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: 'Elsewhere' })).toHaveFocus()
  expect(useModalStore().modalOpen).toBe(false)

  await anchor.dblClick()
  await expect.element(dialog).toBeVisible()
  // The anchor closes it, too, and its clicks do not open it again.
  await new Promise((resolve) => setTimeout(resolve, 500))
  await anchor.dblClick()
  await expect.element(dialog).not.toBeInTheDocument()
  expect(close).toHaveBeenCalledTimes(2)
})

test('while something else has the focus, a popover stays', async () => {
  const { dialog, close } = await showMenu({ isPaused: true })
  await page.getByRole('button', { name: 'Elsewhere' }).click()
  await userEvent.keyboard('{Escape}')
  expect(close).not.toHaveBeenCalled()
  await expect.element(dialog).toBeVisible()
})

test('on a phone it is a panel, until the screen gets wider', async () => {
  const { dialog } = await showMenu({ isMobile: true })
  const navigator = useSlideUpNavigatorStore()
  expect(navigator.stack).toEqual(['Menu'])
  useGuiStore().isMobile = false
  await expect.poll(() => navigator.stack).toEqual([])
  await expect.element(dialog).toBeVisible()
})
