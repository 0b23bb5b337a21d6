import { defineStore } from 'pinia'
import { onCacheReset } from '@/core/caches/cacheResets'
import * as lists from '@/core/endpoints/lists'
import type { Service } from '@/core/records/reservations/service'

type ServicesById = Record<string, Service>

/** What can be ordered with a reservation, by id. */
export const useServiceInfoStore = defineStore('service-info', () => {
  // Replaced on reset, so that a late response from an earlier session goes into the old object.
  let services: ServicesById = {}

  async function getServices() {
    const into = services
    if (!Object.keys(into).length) add((await lists.getServices()) ?? [], into)
    return into
  }

  function updateCache(list: readonly Service[] = []) {
    return add(list, services)
  }

  function resetCache() {
    services = {}
  }
  onCacheReset('service-info', resetCache)

  return { getServices, updateCache, resetCache }
})

function add(list: readonly Service[], into: ServicesById) {
  for (const service of list) into[service.id] = service
  return into
}
