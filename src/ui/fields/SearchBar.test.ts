/*
 * Plays the owner of a search field, checking what the field emits, what its status region
 * announces and where the focus goes.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { expectAccessible, show } from '@/core/testing'
import SearchBar from './SearchBar.vue'

test('each letter is told, its results are announced once typing has settled', async () => {
  const text = ref('')
  // Storing the text makes the owner render again, so each letter comes back as `searchValue`.
  const onSearchValueChange = vi.fn((next: string) => (text.value = next))
  const onBlur = vi.fn()
  const shown = await show(() =>
    h(SearchBar, {
      searchValue: text.value,
      placeholder: 'Search for colleagues',
      onSearchValueChange,
      onBlur,
    }),
  )
  const field = shown.getByRole('textbox', { name: 'Search for colleagues' })
  // Locators are resolved at each use, so this one can be made before the button exists.
  const clear = shown.getByRole('button', { name: 'Clear' })
  const status = shown.getByRole('status')
  await expectAccessible(shown)
  await field.click()
  await userEvent.tab()
  // Nothing was typed, so leaving the field isn't reported.
  expect(onBlur).not.toHaveBeenCalled()
  await expect.element(clear).not.toBeInTheDocument()

  // Records each change of the status region, so that an announcement for 'a' or 'ab' would be
  // caught even if it was soon replaced.
  const announced: (string | null)[] = []
  new MutationObserver(() => announced.push(status.element().textContent)).observe(
    status.element(),
    { characterData: true, childList: true, subtree: true },
  )
  await field.click()
  await userEvent.keyboard('abc')
  expect(onSearchValueChange.mock.calls).toEqual([['a'], ['ab'], ['abc']])
  await expect.element(status).toHaveTextContent('Results for “abc”')
  expect(announced).toEqual(['Results for “abc”'])

  await clear.click()
  expect(onSearchValueChange).toHaveBeenLastCalledWith('')
  await expect.element(clear).not.toBeInTheDocument()
  // The pressed button disappears with the text, so the focus has to move to the field.
  await expect.element(field).toHaveFocus()
})

test('the way out can be offered, and can take the focus', async () => {
  const onCancel = vi.fn()
  const shown = await show(SearchBar, {
    searchValue: '',
    placeholder: 'Search',
    showCancel: true,
    autoFocusCancel: true,
    onCancel,
  })
  await expect.element(shown.getByRole('button', { name: 'Cancel' })).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  expect(onCancel).toHaveBeenCalledOnce()
})
