import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vVisualViewportVars } from './vVisualViewportVars'

test('the style sheet learns how much of the page can be seen', async () => {
  const height = () => document.documentElement.style.getPropertyValue('--vvh')
  await show({ render: () => withDirectives(h('div'), [[vVisualViewportVars]]) })
  await expect.poll(height).toBe(`${window.innerHeight}px`)
  const { innerWidth, innerHeight } = window
  await page.viewport(innerWidth, innerHeight - 300)
  await expect.poll(height).toBe(`${innerHeight - 300}px`)
  await page.viewport(innerWidth, innerHeight)
})

test('a panel scrolls to the field that a phone’s keyboard would hide', async () => {
  const ask = window.matchMedia
  vi.stubGlobal('matchMedia', (query: string) => ask(query === '(pointer: coarse)' ? 'all' : query))
  const { innerWidth, innerHeight } = window
  const style = 'position: fixed; inset: 0 0 auto; height: var(--vvh); overflow: auto'
  const field = h('input', { style: `margin-top: ${innerHeight - 100}px` })
  await show({
    render: () =>
      withDirectives(h('div', { style, 'aria-modal': true }, field), [[vVisualViewportVars]]),
  })
  await page.getByRole('textbox').click()
  await page.viewport(innerWidth, innerHeight - 300)
  await expect.element(page.getByRole('textbox')).toBeInViewport({ ratio: 1 })
  await page.viewport(innerWidth, innerHeight)
})
