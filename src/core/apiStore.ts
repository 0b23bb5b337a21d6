import { defineStore } from 'pinia'
import { customRef } from 'vue'
// Whoever needs this store needs the rest of `internal-api` next: they travel together.
import './endpoints/internalEndpoints'
import { createApiPeopleEndpoints } from './endpoints/peopleEndpoints'
import { createApiPlacesEndpoints } from './endpoints/placesEndpoints'
import { createApiReservationEndpoints } from './endpoints/reservationEndpoints'
import { createSettingsEndpoints } from './endpoints/settingsEndpoints'
import { useInternalApiStore } from './internalApiStore'
import {
  APP_VERSION,
  createClient,
  delegateAuthHeader,
  postOptions,
  type HeaderRecord,
  type RequestOptions,
} from './server/transport'

/** The booking server as the signed-in pages reach it. */
export const useApiStore = defineStore('api', () => {
  const client = createClient(() => useInternalApiStore().HOSTDOMAIN)

  function apiRequestOptionDefaults(body?: unknown, headers?: HeaderRecord): RequestOptions {
    return { ...postOptions(body, headers), credentials: 'same-origin' }
  }

  return {
    APP_VERSION,
    request: client.request,
    apiRequestOptionDefaults,
    /** Fresh on every read, since callers add headers of their own. */
    delegateAuthHeader: customRef(() => ({ get: delegateAuthHeader, set: () => {} })),
    /** Nothing is kept here. */
    resetCache: () => {},
    ...createSettingsEndpoints(client),
    ...createApiPlacesEndpoints(client),
    ...createApiPeopleEndpoints(client),
    ...createApiReservationEndpoints(client),
  }
})
