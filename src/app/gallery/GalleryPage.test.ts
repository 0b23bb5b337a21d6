/*
 * Finds the gallery components by file name and runs an accessibility check on each in both colour
 * schemes, then tests the page that lists them.
 */
import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { expectAccessible, show } from '@/core/testing'
import GalleryPage from './GalleryPage.vue'

/**
 * Without `eager`, the glob gives loaders, so a piece is imported only when its own test runs.
 */
const pieces = Object.entries(
  import.meta.glob<Component>('/src/**/*.gallery.vue', { import: 'default' }),
)
/**
 * One case per piece and scheme: 3 pieces make 6 tests.
 */
const cases = pieces.flatMap(([path, load]) =>
  ['light', 'dark'].map((scheme) => ({ path, load, scheme })),
)

// Some gallery components link to this route.
const summary = {
  path: '/reservation-summary/:reservationid/:occurrencedate',
  name: 'authenticated.reservation-summary',
  component: { render: () => null },
}

test.for(cases)('$path can be used by everyone, $scheme', async ({ load, scheme }) => {
  document.documentElement.style.colorScheme = scheme
  await expectAccessible(await show(await load(), {}, {}, [summary]))
})

test('shows every piece, and the one that was asked for', async () => {
  const gallery = await show(GalleryPage, {}, {}, [summary])
  await expect.element(gallery.getByRole('heading', { name: 'StyledButton' })).toBeVisible()
  await gallery.getByLabelText('Piece').selectOptions('MdIcon')
  await expect.element(gallery.getByRole('heading', { name: 'MdIcon' })).toBeVisible()
  // A locator is looked up when it is asserted on, so this sees the page after the choice.
  const other = gallery.getByRole('heading', { name: 'StyledButton' })
  await expect.element(other).not.toBeInTheDocument()
})
