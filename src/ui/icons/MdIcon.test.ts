/*
 * Checks the drawn SVG: its transform, its size before the outline is loaded, and which outline
 * shows while names change or fail to load.
 */
import { expect, test, vi } from 'vitest'
import { loaders } from 'virtual:icon-loaders'
import { h, nextTick, reactive } from 'vue'
import { show } from '@/core/testing'
import MdIcon from './MdIcon.vue'

async function picture(props: Record<string, unknown>) {
  const shown = await show(MdIcon, props)
  return shown.element().querySelector('svg') as SVGElement
}

const outline = (svg: Element) => svg.querySelector('path')?.getAttribute('d')

// A rotation of '0' must leave out the attribute altogether, not write `rotate(0)`.
test.for([
  [{ rotate: 90, flipH: true }, 'rotate(90)scale(-1,1)'],
  [{ rotate: '0' }, null],
  [{ flipH: true, flipV: true }, 'scale(-1,-1)'],
])('%o is turned by %s', async ([props, transform]) => {
  const svg = await picture({ icon: 'check', ...(props as object) })
  expect(svg.getAttribute('transform')).toBe(transform)
})

test('a further icon keeps its place until its outline has arrived', async () => {
  const svg = await picture({ icon: 'account-heart', size: '1.5em' })
  const before = svg.getBoundingClientRect()
  await vi.waitFor(() => expect(outline(svg)).toBeTruthy())
  // 1.5em at a font size of 16 px; the space is taken before there is a path to draw.
  expect(before.width).toBe(24)
  expect(svg.getBoundingClientRect()).toEqual(before)
})

test('the former outline stays until the new one is there, and the last name asked for wins', async () => {
  const icon = reactive({ icon: 'check' })
  const shown = await show({ render: () => h(MdIcon, icon) })
  const svg = shown.element().querySelector('svg') as SVGElement
  const check = outline(svg)
  icon.icon = 'bell-ring'
  await nextTick()
  expect(svg.classList).toContain('md-icon-bell-ring')
  // The class follows the new name at once, while the path still shows the old icon.
  expect(outline(svg)).toBe(check)
  icon.icon = 'close'
  await nextTick()
  const close = outline(svg)
  expect(close).not.toBe(check)
  // Lets the overtaken load finish, then waits one more task so that the component has handled it.
  // The late outline must not replace that of 'close'.
  await loaders['bell-ring']()
  await new Promise((resolve) => setTimeout(resolve))
  expect(outline(svg)).toBe(close)
})

test('a name that there is not leaves an empty picture and tells the console', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Every plain object inherits a `constructor`, so a lookup on one would find something; the
  // registry is a Map and finds nothing.
  const svg = await picture({ icon: 'constructor' })
  await vi.waitFor(() => expect(told).toHaveBeenCalledExactlyOnceWith('Icon constructor not found'))
  expect(outline(svg)).toBe('')
  told.mockRestore()
})
