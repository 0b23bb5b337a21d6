import type { RouteComponent, RouteRecordRaw } from 'vue-router'
import { fetchCode } from './fetchCode'

/** Has the pages that are fetched when they are opened fetched again when that fails. */
export function fetchedPages<Routes extends readonly RouteRecordRaw[]>(routes: Routes): Routes {
  for (const route of routes) {
    const load = route.component
    // Only such pages are functions.
    if (typeof load === 'function')
      route.component = () => fetchCode(load as () => Promise<RouteComponent>)
    fetchedPages(route.children ?? [])
  }
  return routes
}
