import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { go, noteWish, provideRouter } from './navigation'

test('a wish holds until the next one, and on its page only', async () => {
  const component = { render: () => null }
  const routes = [{ path: '/:rest(.*)*', component }]
  provideRouter(createRouter({ history: createMemoryHistory(), routes }))
  await go('/agenda')
  const isFirstWanted = noteWish()
  expect(isFirstWanted()).toBe(true)
  const isSecondWanted = noteWish()
  expect([isFirstWanted(), isSecondWanted()]).toEqual([false, true])
  await go('/week')
  expect(isSecondWanted()).toBe(false)
})
