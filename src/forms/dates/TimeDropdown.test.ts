/*
 * Checks the two ways to choose a time, by typing and from the list, and how the list opens and
 * closes. Either way `onOptionClick` gets a full date: the day of `selectedDate` with the new
 * time.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { show } from '@/core/testing'
import TimeDropdown from './TimeDropdown.vue'

test('a typed time keeps the day and leaves the given date alone', async () => {
  const selectedDate = new Date(2025, 4, 5, 9, 0, 30)
  // A `Date` can be changed in place, so a copy is needed to notice if the component does that to
  // the caller's object.
  const given = new Date(selectedDate)
  const onOptionClick = vi.fn()
  const screen = await show(TimeDropdown, {
    selectedDate,
    allowTyping: true,
    label: 'From',
    onOptionClick,
  })

  await screen.getByLabelText('From').fill('14:30')
  await userEvent.keyboard('{Enter}')
  // The 30 seconds of the given date are dropped, too: 09:00:30 becomes 14:30:00.
  expect(onOptionClick).toHaveBeenCalledExactlyOnceWith(new Date(2025, 4, 5, 14, 30))
  expect(selectedDate).toEqual(given)
})

test('the list opens at the chosen time and closes with a choice, Escape or its button', async () => {
  const selectedDate = new Date(2025, 4, 5, 21, 30)
  const onOptionClick = vi.fn()
  const screen = await show(TimeDropdown, { selectedDate, onOptionClick })
  const button = screen.getByRole('button')
  const list = screen.getByRole('listbox')

  await button.click()
  await expect.element(screen.getByRole('option', { selected: true })).toBeInViewport()
  expect(screen.getByRole('option').elements()).toHaveLength(25)
  await button.click()
  await expect.element(list).not.toBeInTheDocument()

  await button.dblClick()
  await userEvent.keyboard('{Escape}')
  await expect.element(list).not.toBeInTheDocument()
  await expect.element(button).toHaveFocus()

  // Enter opens the list again only because Escape has returned the focus to the button.
  await userEvent.keyboard('{Enter}')
  await screen.getByRole('option', { name: '22:00' }).click()
  expect(onOptionClick).toHaveBeenCalledExactlyOnceWith(new Date(2025, 4, 5, 22))
  await expect.element(list).not.toBeInTheDocument()
})
