import { expect, test } from 'vitest'
import { h } from 'vue'
import { serve, show } from '@/core/testing'
import LocationCard from './LocationCard.vue'

test('places that could not be read say so, and one press reads all of them', async () => {
  const reads = serve('GetLocations', 500, [
    { id: 1, name: 'Beacon' },
    { id: 2, name: 'Lantern' },
  ])
  const list = { render: () => [1, 2].map((locationid) => h(LocationCard, { locationid })) }
  const page = await show(list)
  const retry = page.getByRole('button')
  await expect.poll(() => retry.elements().length).toBe(2)
  await retry.first().click()
  await expect.element(page.getByRole('button', { name: 'Beacon' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Lantern' })).toBeVisible()
  expect(reads).toHaveLength(2)
})
