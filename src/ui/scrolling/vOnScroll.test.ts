import { expect, test, vi } from 'vitest'
import { h, nextTick, ref, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vOnScroll } from './vOnScroll'

test('many events within a moment are one call, also when the page is drawn in between', async () => {
  const callback = vi.fn()
  const text = ref('')
  const shown = await show({
    render: () =>
      withDirectives(h('div', text.value), [
        [vOnScroll, { callback: () => callback(), allowThrottle: true }],
      ]),
  })
  const element = shown.element().firstElementChild
  async function scroll() {
    element?.dispatchEvent(new Event('scroll'))
    text.value += '.'
    await nextTick()
  }
  for (let count = 0; count < 10; count++) await scroll()
  expect(callback).toHaveBeenCalledTimes(1)
  await new Promise((resolve) => setTimeout(resolve, 210))
  await scroll()
  expect(callback).toHaveBeenCalledTimes(2)
})
