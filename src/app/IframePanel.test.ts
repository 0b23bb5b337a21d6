/*
 * Shows the panel on a blank page and checks three outcomes of loading: how often `onFail` is
 * called, and which state the default slot is given.
 */
import { expect, test, vi } from 'vitest'
import { serve, show } from '@/core/testing'
import IframePanel from './IframePanel.vue'

const unreachable = () => {
  throw new TypeError('Failed to fetch')
}

test.each([
  ['hangs', true, 200, 1, { iframeLoaded: false, isUnreachable: false }],
  ['arrives', false, 200, 0, { iframeLoaded: true, isUnreachable: false }],
  [
    'is the browser’s error page',
    false,
    unreachable,
    0,
    { iframeLoaded: false, isUnreachable: true },
  ],
])('a page that %s', async (_, hangs, answer, failures, expected) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  serve('blank', answer)
  const onFail = vi.fn()
  let frame = {}
  const loads = new Promise<void>((resolve) => {
    const hear = (event: Event) => {
      // `load` is heard here on its way down to the iframe, so stopping it leaves the panel
      // waiting as if the page never came.
      if (hangs) event.stopPropagation()
      resolve()
    }
    // `load` doesn't bubble; only a capturing listener on the document hears it.
    document.addEventListener('load', hear, { capture: true, once: true })
  })
  await show(
    IframePanel,
    { data: { text: 'Privacy', src: 'about:blank' }, onFail },
    { default: (given) => void (frame = given) },
  )
  await loads
  vi.advanceTimersByTime(30_000)
  expect(onFail).toHaveBeenCalledTimes(failures)
  await expect.poll(() => frame).toEqual(expected)
})
