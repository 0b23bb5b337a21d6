/*
 * Runs the store against a real router and the browser's own history.
 */
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'
import { useHistoryStore } from './historyStore'

test('back leads through the pages of the application, and at their end to the first page', async () => {
  // Set before the router is made, so that it becomes the first entry, with no page of the
  // application before it.
  history.replaceState(null, '', '#/summary')
  const page = { render: () => null }
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [{ path: '/:page?', component: page }],
  })
  const pinia = createPinia()
  const app = createApp(page).use(pinia).use(router)
  app.mount(document.createElement('div'))
  await router.isReady()
  await router.push('/settings')

  const goesTo = (path: string) => {
    useHistoryStore(pinia).back()
    // Going back is asynchronous, so the path is polled. From `/summary` there is no `state.back`,
    // hence `/`.
    return vi.waitFor(() => expect(router.currentRoute.value.path).toBe(path))
  }
  await goesTo('/summary')
  await goesTo('/')
  app.unmount()
})
