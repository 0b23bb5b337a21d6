/*
 * Opens a dropdown panel three times and closes it in a different way each time, checking that the
 * panel, the `aria-expanded` state, the events and the focus agree after each round.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h } from 'vue'
import { show } from '@/core/testing'
import ToggleDropdown from './ToggleDropdown.vue'

/**
 * What the panel's slot receives, so that its content can close the panel.
 */
interface Scope {
  fns: { close: () => void }
}

test('the panel opens on the page, and closes by its content, the backdrop and Escape', async () => {
  const [onOpen, onClose] = [vi.fn(), vi.fn()]
  const shown = await show(
    ToggleDropdown,
    { strings: { text: 'Fix', toggle: 'Toggle', close: 'Fixes' }, onOpen, onClose },
    { default: ({ fns }: Scope) => h('button', { onClick: fns.close }, 'Choose another room') },
  )
  const button = shown.getByRole('button', { name: 'Fix' })
  // The panel is looked up while it is still closed, hence `includeHidden`.
  const panel = shown.getByRole('group', { name: 'Fixes', includeHidden: true })
  // The order counts: the focus check below leaves out index 1, the backdrop.
  const ways = [
    () => shown.getByRole('button', { name: 'Choose' }).click(),
    () => shown.getByRole('button', { name: 'Toggle' }).click({ position: { x: 300, y: 600 } }),
    () => userEvent.keyboard('{Escape}'),
  ]
  for (const [index, leave] of ways.entries()) {
    await button.dblClick()
    await expect.element(panel).toBeVisible()
    // The panel must come to rest at least 8 px from the left edge of the viewport.
    await vi.waitFor(() =>
      expect(panel.element().getBoundingClientRect().left).toBeGreaterThanOrEqual(8),
    )
    await leave()
    await expect.element(panel).not.toBeVisible()
    await expect.element(button).toHaveAttribute('aria-expanded', 'false')
    // A double click counts as one opening, so the third round ends with three calls of each.
    expect([onOpen, onClose].map((call) => call.mock.calls.length)).toEqual([index + 1, index + 1])
    // A click on the backdrop doesn't return the focus to the button.
    if (index !== 1) await expect.element(button).toHaveFocus()
  }
})
