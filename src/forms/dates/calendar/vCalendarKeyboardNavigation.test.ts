import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vCalendarKeyboardNavigation } from './vCalendarKeyboardNavigation'

test('stays within its bounds and tells where it is', async () => {
  const onFocusDate = vi.fn()
  const options = {
    minDate: new Date(2025, 4, 10, 15),
    maxDate: new Date(2025, 4, 13),
    caption: 'Use the arrows',
    onFocusDate,
  }
  const days = [10, 11, 12, 13, 14].map((day) => h('td', { 'data-date': `2025-4-${day}` }, day))
  const screen = await show(() => [
    h('p', { 'aria-live': 'polite', role: 'status' }),
    withDirectives(h('table', h('tbody', h('tr', days))), [[vCalendarKeyboardNavigation, options]]),
  ])
  const help = screen.getByRole('status')

  await userEvent.tab()
  await expect.element(help).toHaveTextContent('Use the arrows')
  const said = vi.fn()
  const listener = new MutationObserver(said)
  listener.observe(help.element(), { childList: true })
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowUp}')
  expect(said, 'the help is read out once').not.toHaveBeenCalled()
  expect(document.activeElement?.textContent).toBe('10')
  await userEvent.keyboard('{ArrowDown}')
  expect(document.activeElement?.textContent).toBe('13')
  expect(onFocusDate).toHaveBeenLastCalledWith(new Date(2025, 4, 13))
  await userEvent.tab()
  await expect.element(help).toBeEmptyDOMElement()
})
