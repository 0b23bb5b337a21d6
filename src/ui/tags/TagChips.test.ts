/*
 * Checks how a place's tags are rendered: several as a list in which only the first shows its
 * name, a single one as an image without a list.
 */
import { expect, test } from 'vitest'
import { serve, show } from '@/core/testing'
import TagChips from './TagChips.vue'

const tags = [
  { tagid: 'quiet', name: 'Quiet', color: '#003366' },
  { tagid: '596c4055-dff0-4fea-ae88-ed0b7fe22d8e', name: 'Usually free', color: '#FFCC00' },
]

test('the tags of a place stand in a list, the first with its name', async () => {
  serve('LocationsWS.svc/GetAllTags', tags)
  // The ids are nested, doubled and in reverse; Quiet still comes once and first, as in `tags`.
  const shown = await show(TagChips, {
    tags: [tags[1].tagid, ['quiet', 'quiet']],
    onlyFirstTagLong: true,
  })
  await expect.element(shown.getByRole('list')).toHaveTextContent(/^Quiet$/)
  const chips = shown.getByRole('listitem')
  expect(chips.elements().map((chip) => chip.ariaLabel)).toEqual(['Quiet', 'Usually free'])
  // `#003366` is rgb(0, 51, 102), dark enough for white text.
  await expect
    .element(chips.first())
    .toHaveStyle({ backgroundColor: 'rgb(0, 51, 102)', color: 'white' })
})

test('a single tag is no list', async () => {
  serve('LocationsWS.svc/GetAllTags', tags)
  const shown = await show(TagChips, { tags: ['quiet'] })
  await expect.element(shown.getByRole('img', { name: 'Quiet' })).toBeVisible()
  expect(shown.getByRole('list').elements()).toHaveLength(0)
})
