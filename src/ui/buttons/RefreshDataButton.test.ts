import { expect, test, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { show } from '@/core/testing'
import RefreshDataButton from './RefreshDataButton.vue'

test('tells how old the data is, and asks for new data once at a time', async () => {
  vi.useFakeTimers()
  const onRefresh = vi.fn()
  const props = reactive({ lastRefreshDate: new Date(), loading: false, onRefresh })
  const shown = await show(() => h(RefreshDataButton, props))
  const button = shown.getByRole('button')
  const text = () => button.element().textContent
  expect(text()).toContain('Just now')

  vi.advanceTimersByTime(10 * 60_000)
  await nextTick()
  expect(text()).toContain('10 minutes ago')

  button.element().dispatchEvent(new MouseEvent('click'))
  expect(onRefresh).toHaveBeenCalledOnce()
  props.loading = true
  await nextTick()
  expect(text()).toContain('Refreshing…')
  button.element().dispatchEvent(new MouseEvent('click'))
  expect(onRefresh).toHaveBeenCalledOnce()

  Object.assign(props, { loading: false, lastRefreshDate: new Date() })
  await nextTick()
  expect(text()).toContain('Just now')
})
