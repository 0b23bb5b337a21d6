import { h } from 'vue'
// Imported up front, so that loading it doesn't count against the first test's timeout.
import '../../demo/server'
import { RouterView, type RouteRecordRaw } from 'vue-router'
import { go } from '@/core/navigation'
import { serveDemo, show } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'

/** For tests: mounts the engine's routes, signs in and opens a page. */
export async function showEnginePage(
  page: string,
  pages: Record<string, RouteRecordRaw['component']>,
  name?: string,
) {
  const demo = await serveDemo()
  const empty = { render: () => null }
  const shown = await show({ render: () => [h(ModalRoot), h(RouterView)] }, {}, {}, [
    { path: '/agenda', name: 'authenticated.agenda', component: empty },
    ...['home-page', 'work-preference', 'location-preference', 'auto-book-desks'].map(
      (route): RouteRecordRaw => ({
        path: `/engine/${route}`,
        name: `engine.${route}`,
        component: pages[route] ?? empty,
        meta: { mount: 'engine' },
      }),
    ),
  ])
  await signInToDemo(name)
  await go({ name: `engine.${page}` })
  return { shown, demo }
}
