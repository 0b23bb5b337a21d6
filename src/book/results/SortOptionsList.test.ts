import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { show } from '@/core/testing'
import { useGuiStore } from '@/ui/guiStore'
import SortOptionsList from './SortOptionsList.vue'
import { SortOptions } from './sortOptions'

test('the order can be chosen by keyboard', async () => {
  const onApplySort = vi.fn()
  const [first, second] = SortOptions
  const appliedSort = { sortorder: first.orderId, sortdirection: first.directionId }
  await show(() => h(SortOptionsList, { appliedSort, onApplySort }))
  useGuiStore().updateContainer(1200, 800)
  page.getByRole('listbox').element().focus()
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}')
  expect(onApplySort).toHaveBeenCalledExactlyOnceWith(second)
})
