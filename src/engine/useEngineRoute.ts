import { type LocationQueryRaw, type RouteParamsRawGeneric, useRoute } from 'vue-router'
import { go } from '@/core/navigation'

interface EngineAddress {
  params?: RouteParamsRawGeneric
  query?: LocationQueryRaw
}

/** Navigates between the engine's pages, staying under the route where it is mounted. */
export function useEngineRoute() {
  const route = useRoute()

  /** For links: the route of a page by its short name, such as "home-page". */
  function to(name: string, address: EngineAddress = {}) {
    return { name: `${String(route.meta.mount)}.${name}`, ...address }
  }

  return {
    to,
    go: (name: string, { replace, ...address }: EngineAddress & { replace?: boolean } = {}) =>
      go(to(name, address), { replace }),
  }
}
