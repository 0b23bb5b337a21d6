/*
 * Puts a sticky bar at each end of a scrolling list, tabs through the rows and checks that each
 * focused row comes to lie between the bars, first going down and then back up.
 */
import { expect, test } from 'vitest'
import { page as browser, userEvent } from 'vitest/browser'
import { defineComponent, h } from 'vue'
import { show } from '@/core/testing'
import { useUncoveredFocus } from './useUncoveredFocus'

test('what the keys reach comes out from below the bars at both edges', async () => {
  await browser.viewport(400, 600)
  const bar = (edge: string) =>
    h('div', {
      class: 'bar',
      style: `position: sticky; ${edge}: 0; height: 80px; background: #fff`,
    })
  const Page = defineComponent({
    setup() {
      useUncoveredFocus()
      // 60 rows of 30 px are far taller than the 340 px left free between the bars (500 - 2 × 80),
      // so 25 steps, 750 px, can't pass without scrolling.
      const rows = Array.from({ length: 60 }, (_, row) =>
        h('button', { style: 'display: block; height: 30px' }, `Row ${row}`),
      )
      return () =>
        h('div', { style: 'height: 500px; overflow: auto' }, [bar('top'), rows, bar('bottom')])
    },
  })
  const shown = await show(Page)
  const [top, bottom] = shown.element().querySelectorAll('.bar')
  const isFree = () => {
    const row = document.activeElement?.getBoundingClientRect()
    return (
      !!row &&
      row.top >= (top?.getBoundingClientRect().bottom ?? 0) &&
      row.bottom <= (bottom?.getBoundingClientRect().top ?? 0)
    )
  }

  shown.element().querySelector('button')?.focus()
  for (const keys of ['{Tab}', '{Shift>}{Tab}{/Shift}'])
    for (let row = 0; row < 25; row++) {
      await userEvent.keyboard(keys)
      // Polled, because the hook corrects the position in the next frame and again after 300 ms,
      // not during the key press.
      await expect.poll(isFree, { message: document.activeElement?.textContent }).toBe(true)
    }
})
