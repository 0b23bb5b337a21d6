import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vClickOutside } from './vClickOutside'

test('clicks beside the element count, those on what they take off the page do not', async () => {
  const outside = vi.fn()
  const isThere = ref(true)
  const shown = await show(
    defineComponent({
      render: () => [
        withDirectives(h('div', h('button', 'Inside')), [[vClickOutside, outside]]),
        h('button', 'Beside'),
        isThere.value && h('button', { onClick: () => (isThere.value = false) }, 'Fleeting'),
      ],
    }),
  )
  await shown.getByRole('button', { name: 'Inside' }).click()
  await shown.getByRole('button', { name: 'Fleeting' }).click()
  expect(outside).not.toHaveBeenCalled()
  await shown.getByRole('button', { name: 'Beside' }).click()
  expect(outside).toHaveBeenCalledExactlyOnceWith()
})
