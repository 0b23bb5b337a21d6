/*
 * Opens and closes the language menu of the gallery page by keyboard and pointer, and checks where
 * the focus goes. Whether the menu is open is read from `aria-expanded` on its button.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { show } from '@/core/testing'
import MenusGallery from './Menus.gallery.vue'

async function showMenu() {
  const shown = await show(MenusGallery)
  // Matched by its start, because the name also contains the chosen language, as in 'Language:
  // Deutsch'.
  const button = shown.getByRole('button', { name: /^Language/ })
  return { shown, button, entry: (name: string) => shown.getByRole('menuitem', { name }) }
}

test('the keyboard opens the menu at either end, and Escape gives the focus back every time', async () => {
  const { button, entry } = await showMenu()
  ;(button.element() as HTMLElement).focus()
  // Each round relies on the one before: Escape has to return the focus to the button, or the next
  // key wouldn't open the menu.
  for (const [key, name] of [
    ['{ArrowDown}', 'English'],
    ['{ArrowUp}', 'Français'],
    ['{Enter}', 'English'],
  ]) {
    await userEvent.keyboard(key)
    await expect.element(entry(name)).toHaveFocus()
    await userEvent.keyboard('{Escape}')
    await expect.element(button).toHaveFocus()
    await expect.element(button).toHaveAttribute('aria-expanded', 'false')
  }
})

test.for(['{Enter}', ' '])('"%s" chooses an entry once and the focus stays', async (key) => {
  const { shown, button, entry } = await showMenu()
  await button.click()
  await userEvent.keyboard('{ArrowDown}')
  await expect.element(entry('Deutsch')).toHaveFocus()
  await userEvent.keyboard(key)
  // The focus is back on the button by now. If the same key press acted on it as well, the menu
  // would open again.
  await expect.element(shown.getByRole('button', { name: 'Language: Deutsch' })).toHaveFocus()
  await expect.element(button).toHaveAttribute('aria-expanded', 'false')
})

test('a press on its button, beside it and Tab close the menu', async () => {
  const { shown, button } = await showMenu()
  const isClosed = () => expect.element(button).toHaveAttribute('aria-expanded', 'false')
  // A double click must leave the menu open, although its second click falls on a menu that has
  // just opened. The separate click after it does close it.
  await button.dblClick()
  await expect.element(button).toHaveAttribute('aria-expanded', 'true')
  await button.click()
  await isClosed()
  await button.click()
  await shown
    .getByRole('button', { name: 'Close', exact: true })
    .click({ position: { x: 300, y: 600 } })
  await isClosed()
  await button.click()
  // Wait until an entry has the focus, or Tab would start from the button and not from inside the
  // menu.
  await vi.waitFor(() => expect(document.activeElement?.role).toBe('menuitem'))
  await userEvent.tab()
  await isClosed()
})
