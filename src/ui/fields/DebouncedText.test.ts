/*
 * Drives the component with fake timers and reads the text that its slot shows after each wait.
 * The component's three timing modes are covered.
 */
import { expect, test, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { show } from '@/core/testing'
import DebouncedText from './DebouncedText.vue'

async function showText(props: object) {
  vi.useFakeTimers()
  const given = reactive({ text: 'a', ...props })
  const shown = await show({
    render: () => h(DebouncedText, given, { default: (scope: { text: string }) => scope.text }),
  })
  return async (text: string, wait: number) => {
    given.text = text
    // The new text must reach the component before the clock moves, or its timer would start too
    // late.
    await nextTick()
    vi.advanceTimersByTime(wait)
    await nextTick()
    return shown.element().textContent
  }
}

test('a text is passed on once it has settled', async () => {
  const change = await showText({ delay: 0 })
  // Even with a delay of 0 the wait is 250 ms, and 'ab' starts it again.
  expect(await change('a', 249)).toBe('')
  expect(await change('ab', 249)).toBe('')
  expect(await change('ab', 1)).toBe('ab')
})

test('the first text at once, if wished', async () => {
  const change = await showText({ leadingEdge: true, delay: 1000 })
  expect(await change('a', 0)).toBe('a')
  expect(await change('b', 999)).toBe('a')
  expect(await change('b', 1)).toBe('b')
})

test('at a steady rate, with the last one at the end', async () => {
  const change = await showText({ doThrottle: true, delay: 100 })
  // 'b' is replaced at 50 ms and never shown; 'c' appears at 100 ms and 'd' at 200 ms.
  expect(await change('a', 0)).toBe('a')
  expect(await change('b', 50)).toBe('a')
  expect(await change('c', 50)).toBe('c')
  expect(await change('d', 50)).toBe('c')
  expect(await change('d', 50)).toBe('d')
})
