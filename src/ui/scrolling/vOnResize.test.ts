import { expect, test, vi } from 'vitest'
import { h, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vOnResize } from './vOnResize'

test('a size is told once it has settled', async () => {
  const handler = vi.fn()
  const shown = await show({
    render: () => withDirectives(h('div'), [[vOnResize, { handler, debounceTime: 50 }]]),
  })
  const element = shown.element().firstElementChild as HTMLElement
  for (const width of [10, 20, 30]) {
    element.style.width = `${width}px`
    await new Promise(requestAnimationFrame)
  }
  expect(handler).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(handler).toHaveBeenCalledExactlyOnceWith(element))
})
