/*
 * Checks in a real layout that `ifNeeded` scrolls either not at all or just far enough.
 */
import { expect, test } from 'vitest'
import { h, nextTick, ref, withDirectives } from 'vue'
import { show } from '@/core/testing'
import { vScrollIntoView } from './vScrollIntoView'

test.for([
  { name: 'wholly visible stays', top: 40, to: 0 },
  { name: 'partly below comes to the lower edge', top: 80, to: 20 },
])('$name', async ({ top, to }) => {
  const isAllowed = ref(false)
  const shown = await show({
    render: () =>
      h('div', { style: 'position: relative; height: 100px; overflow: auto' }, [
        h('div', { style: 'height: 500px' }),
        withDirectives(h('p', { style: `position: absolute; top: ${top}px; height: 40px` }), [
          [vScrollIntoView, { isAllowed: isAllowed.value, ifNeeded: true, behavior: 'instant' }],
        ]),
      ]),
  })
  // The directive scrolls only now, through its `updated` hook.
  isAllowed.value = true
  await nextTick()
  // The box is 100 px high. From 80, the 40 px paragraph ends at 120, so it takes 20.
  expect(shown.element().firstElementChild?.scrollTop).toBe(to)
})
