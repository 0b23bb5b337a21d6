import { h } from 'vue'
// Here already, so that fetching it takes no time of the first test's.
import '../../demo/server'
import { RouterView, type RouteRecordRaw } from 'vue-router'
import { go } from '@/core/navigation'
import { serveDemo, show } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'

/** For tests: the engine's pages as the application mounts them, with a signed-in person before one. */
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
