/*
 * Mounts the world map in a real page with two buildings that have coordinates and one that has
 * none. The props are reactive, so the test can swap the sites in place and watch the same markers
 * react, first to clicks, then to new data and finally to the wheel.
 */
import { expect, test, vi } from 'vitest'
import { h, reactive } from 'vue'
import { expectAccessible, show } from '@/core/testing'
import type { Site } from './sites'
import WorldMap from './WorldMap.vue'

test('buildings stand where they are, and tell whether they have free places', async () => {
  const onPick = vi.fn()
  const west: Site = { id: 1, places: [1], name: 'Hudson Works', position: { lat: 40.7, lng: -74 } }
  const east: Site = { id: 2, places: [2], name: 'Harbour House', position: { lat: 51.5, lng: 0 } }
  const unmapped: Site = { id: 3, places: [3], name: 'Annex' }
  const props = reactive({ sites: [west, east, unmapped], style: { height: '400px' }, onPick })
  const map = await show({ render: () => h(WorldMap, props) })
  const marker = (name: string) => map.getByRole('button', { name })
  const placeOf = (name: string) => marker(name).element().getBoundingClientRect()

  // Polled, because the markers reach their places only after the map has rendered.
  await expect.poll(() => placeOf('Harbour').x - placeOf('Hudson').x).toBeGreaterThan(100)
  // North is up, and y on the page grows downwards.
  expect(placeOf('Harbour').y).toBeLessThan(placeOf('Hudson').y)
  await marker('Harbour').click()
  expect(onPick).toHaveBeenLastCalledWith(east)
  // A site without a position still gets a button that can be picked.
  await marker('Annex').click()
  expect(onPick).toHaveBeenLastCalledWith(unmapped)

  const before = placeOf('Harbour')
  // New objects with the same positions: only the colour class may change, and the view must not
  // jump.
  props.sites = [{ ...west, isFree: true }, { ...east, isFree: false }, unmapped]
  await expect.element(marker('Harbour')).toHaveClass('is-taken')
  expect(marker('Hudson').element().className).toContain('is-free')
  expect(placeOf('Harbour')).toEqual(before)
  await expectAccessible(map)

  // No click first: the wheel must work without focus.
  const ground = map.element().querySelector('.ol-viewport')
  ground?.dispatchEvent(new WheelEvent('wheel', { deltaY: 300, bubbles: true }))
  await expect.poll(() => placeOf('Harbour').x).not.toBeCloseTo(before.x)
})
