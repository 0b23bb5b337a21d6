import { expect, test, vi } from 'vitest'
import { show } from '@/core/testing'
import IframePanel from './IframePanel.vue'

test.each([
  ['hangs', true, 1],
  ['arrives', false, 0],
])('a page that %s', async (_, hangs, failures) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const onFail = vi.fn()
  const loads = new Promise<void>((resolve) => {
    const hear = (event: Event) => {
      if (hangs) event.stopPropagation()
      resolve()
    }
    document.addEventListener('load', hear, { capture: true, once: true })
  })
  await show(IframePanel, { data: { text: 'Privacy', src: 'about:blank' }, onFail })
  await loads
  vi.advanceTimersByTime(30_000)
  expect(onFail).toHaveBeenCalledTimes(failures)
})
