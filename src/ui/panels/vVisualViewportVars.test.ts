import { expect, test } from 'vitest'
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
