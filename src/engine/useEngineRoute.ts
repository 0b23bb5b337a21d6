import { type LocationQueryRaw, type RouteParamsRawGeneric, useRoute } from 'vue-router'
import { go } from '@/core/navigation'

interface EngineAddress {
  params?: RouteParamsRawGeneric
  query?: LocationQueryRaw
}

/** Leads between the engine's pages, which stay at the place where the engine was entered. */
export function useEngineRoute() {
  const route = useRoute()

  /** For links: the address of a page by its own name, such as "home-page". */
  function to(name: string, address: EngineAddress = {}) {
    return { name: `${String(route.meta.mount)}.${name}`, ...address }
  }

  return {
    to,
    go: (name: string, { replace, ...address }: EngineAddress & { replace?: boolean } = {}) =>
      go(to(name, address), { replace }),
  }
}
