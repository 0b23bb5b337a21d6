import { defineStore } from 'pinia'
import { ref } from 'vue'
import { arriving } from './server/arriving'
import { PRODUCTION_SERVERS, TEST_SERVERS } from './buildSettings'
import { onCacheReset } from './caches/cacheResets'
import { chooseServer } from './server/chooseServer'
import type { InternalEndpoints } from './endpoints/internalEndpoints'
import { createSignInEndpoints } from './endpoints/signInEndpoints'
import { host } from './host'
import {
  addHeaderAuthToken,
  APP_VERSION,
  createClient,
  HTTP_HEADERS,
  postOptions,
  type HeaderRecord,
} from './server/transport'

/**
 * The booking server as sign-in, scripts and most pages reach it. Only the calls of the way in are
 * here from the start; the others arrive with the first use of one of them.
 */
export const useInternalApiStore = defineStore('internal-api', () => {
  /** The server's base address; without one, requests go to the page's own origin. */
  const HOSTDOMAIN = ref<string | null>(null)
  const client = createClient(() => HOSTDOMAIN.value)
  let arrived: InternalEndpoints | undefined

  /** Chooses the server by what was typed as entry domain, and answers what is remembered of it. */
  function setDbToken(entry: string | null | undefined) {
    if (!entry) return undefined
    const servers = host().authkit().isTestMode ? TEST_SERVERS : PRODUCTION_SERVERS
    const { stored, address } = chooseServer(entry, servers)
    HOSTDOMAIN.value = address
    localStorage.setItem('dbtoken', stored)
    return stored
  }

  function requestOptionDefaults(body: unknown = {}, headers: HeaderRecord = {}) {
    return postOptions(body, { ...headers, [HTTP_HEADERS.VERSION]: APP_VERSION })
  }

  /** Forgets what belongs to the session that ends. */
  function resetCache() {
    arrived?.resetCache()
  }
  onCacheReset('internal-api', resetCache)

  const laterEndpoints = arriving(async () => {
    const { createInternalEndpoints } = await import('./endpoints/internalEndpoints')
    arrived = createInternalEndpoints(client)
    return arrived.endpoints
  }, [
    'getLocation',
    'getLocationList',
    'getLocationsGroupsList',
    'getFastLocations',
    'getLocationHierarchy',
    'searchLocations6',
    'getSearchTerms',
    'getLocationFilters2',
    'getLocationsAvailability',
    'getLocationGroupsAvailability',
    'fetchFloorPlanLadderAvailability',
    'loadFloorPlanById',
    'getOccupancySettings',
    'getTags',
    'getServices',
    'getResourceTypes',
    'getRules',
    'loadRule',
    'loadReport',
    'getRunnableLayers',
    'getChatHooks',
    'loadIntegrationById',
    'getContactById',
    'getLightContactById',
    'getUserById',
    'getContacts',
    'getPublicAndPrivateContacts',
    'saveContact',
    'userSave6',
    'getOrganisations',
    'saveNewOrganisation',
    'getCollabGroupById',
    'getAllCollabGroups',
    'searchCollabGroups',
    'getCollabGroupCategories',
    'getCollabgroupmembersByGroupIds',
    'getCollabGroupInOffice',
    'loadReservationOccurrences',
    'reservationSummaryByLocationAndHostOrAttendee',
    'getReservations',
    'getReservationsByUserIdsBetweenDates',
    'getRecurrenceInstances',
    'saveReservation',
    'checkInReservation',
    'approveReservation',
    'endNowReservation',
    'confirmAttendanceInReservation',
    'enrol',
    'getUserStatus',
    'getContactStatus',
    'updateUserStatus',
    'statuschangeoptions',
  ])

  return {
    HOSTDOMAIN,
    APP_VERSION,
    setDbToken,
    request: client.request,
    requestOptionDefaults,
    addHeaderAuthToken,
    resetCache,
    ...createSignInEndpoints(client, () => arrived?.forgetTags()),
    ...laterEndpoints,
  }
})
