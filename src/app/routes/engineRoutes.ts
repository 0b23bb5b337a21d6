import type { RouteRecordRaw } from 'vue-router'

const notBuilt = () => import('../NotBuiltPage.vue')

/** The engine's pages, the same below each place where it is mounted. */
export function engineRoutes(mount: string): RouteRecordRaw[] {
  const page = (name: string) => ({ path: name, name: `${mount}.${name}`, component: notBuilt })
  return [
    ...['work-preference', 'location-preference', 'home-page', 'debug', 'auto-book-desks'].map(
      page,
    ),
    {
      path: 'bot/:chat_id',
      name: `${mount}.chat`,
      component: notBuilt,
      children: [{ path: ':instance_id', name: `${mount}.chat.instance`, component: notBuilt }],
    },
  ]
}
