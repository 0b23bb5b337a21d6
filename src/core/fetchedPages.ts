import type { RouteComponent, RouteRecordRaw } from 'vue-router'
import { fetchCode } from './fetchCode'

/** Wraps the routes' lazy components in `fetchCode`, in place, so that failed loads are retried. */
export function fetchedPages<Routes extends readonly RouteRecordRaw[]>(routes: Routes): Routes {
  for (const route of routes) {
    if (route.component) route.component = fetched(route.component)
    for (const [outlet, page] of Object.entries(route.components ?? {}))
      route.components = { ...route.components, [outlet]: fetched(page) }
    fetchedPages(route.children ?? [])
  }
  return routes
}

type Page = NonNullable<RouteRecordRaw['component']>

function fetched(page: Page): Page {
  // Only lazy components are functions.
  return typeof page === 'function' ? () => fetchCode(page as () => Promise<RouteComponent>) : page
}
