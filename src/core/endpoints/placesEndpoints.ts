/*
 * Builds two sets of calls about places around a given `Client`. The first returns its `endpoints`
 * together with `resetCache`, since its batched and kept readers live in a closure that can't be
 * cleared from outside; the second keeps nothing between calls. Bulk reads of places meet in
 * `readLocationRows`, which chooses the address, adds the cache key, sorts and decodes. The
 * location filters are read by one function that both sets share and pass their client to.
 */
import { batchedRead, type RecordId } from '../server/batchedRead'
import { getCdnUrl } from '../server/cdnUrl'
import { LOCATION_TYPES } from '../codes'
import { toHeaderText } from '../server/headerText'
import { host } from '../host'
import { keptRead } from '../server/keptRead'
import { decodeLocationRows } from '../places/fastLocation'
import type { FloorPlan } from '../records/floorPlan'
import type { CompactLocationRow, LocationRecord } from '../records/location'
import type {
  LegacyLocationReply,
  LegacyLocationSearch,
  LocationAvailability,
  LocationFilterField,
} from '../records/locationSearch'
import type { Building, BuildingOccupancy, OccupancyBand } from '../records/occupancy'
import {
  CONTEXT_VALUES,
  HTTP_HEADERS,
  delegateAuthHeader,
  reportPath,
  type Client,
  type HeaderRecord,
  type Report,
  type ReportQuery,
} from '../server/transport'

/** Asks which of the floors still have a free place. */
export interface FloorAvailabilityRequest {
  /**
   * Both moments are sent as the text given; neither of the functions that take this request
   * converts them.
   */
  from: string
  to: string
  checkfloorplanids: number[]
  /** The reservation being edited, whose own places count as free. */
  reservationid?: string
  /** JSON text of the search filters. */
  jsonfilter?: string
}

/**
 * Spells the count flag `withcount` where `ReportQuery` has `withCount`; `getBuildings` translates
 * between the two.
 */
export interface BuildingsQuery extends Omit<ReportQuery, 'withCount'> {
  search: { fields: string[]; values: string[] }
  withcount?: boolean
}

const FLOOR_AVAILABILITY = 'webapi/locations/floorplanladderavailability'

/** Places as `internal-api` reads them. */
export function createPlacesEndpoints(client: Client) {
  const { baseAddress, service, webapi, get, report } = client
  // `loadLocations` can be used above its body because function declarations are hoisted; as a
  // `const` arrow function it would have to move up.
  const locations = batchedRead(loadLocations, ({ id }) => id)
  // Just this basic view is kept. `getFastLocations` asks for its own view again on each call.
  const hierarchy = keptRead(() => readLocationRows('locationfieldsettingandrestypebasic'))
  const occupancySettings = keptRead(() => report<OccupancyBand>('buildingoccupancysettings'))
  const floorPlans = keptRead((floorplanid: number) =>
    service<FloorPlan>('Services/FloorplansWS.svc/LoadByFloorplanId', { floorplanid }),
  )

  async function loadLocations(ids: RecordId[]) {
    const rows = await getLocationList(ids)
    // Lets callers find a value by field id without a search: fields 3 and 7 with values `A` and
    // `B` become `{ 3: 'A', 7: 'B' }`. A repeated id keeps its last value, and a place without
    // `fields` gets an empty object.
    return rows.map((row) => ({
      ...row,
      fieldsValues: Object.fromEntries(row.fields?.map(({ id, value }) => [id, value]) ?? []),
    }))
  }

  function getLocationList(locationids: RecordId[]) {
    return service<LocationRecord[]>('Services/LocationsWS.svc/GetLocations', { locationids })
  }

  function getLocationsGroupsList() {
    return service<LocationRecord[]>('Services/LocationsWS.svc/LoadGroupsList')
  }

  /** All places in their short form, from a content host where the organisation has one. */
  async function readLocationRows(view: string) {
    // Without a base address, the origin of the current page serves as the host.
    const path = getCdnUrl(
      reportPath(view),
      baseAddress() ?? location.origin,
      host().featureFlags().useCDN,
    )
    const { view: rows = [] } = await get<Report<CompactLocationRow>>(path, {
      [HTTP_HEADERS.ORVANTA]: CONTEXT_VALUES.VX3_PUBLIC,
      orvanta_ck: locationCacheKey(),
      'order.orderby': 'id',
      'order.ordertype': 'a',
    })
    // Has to come before the decoding below: `filter` keeps the order, so the groups and the full
    // list are both handed over sorted by `o`.
    rows.sort((a, b) => a.o - b.o)
    return decodeLocationRows(
      rows.filter(({ t }) => t === LOCATION_TYPES.GROUP),
      rows,
    )
  }

  function getFastLocations() {
    return readLocationRows('locationfieldsettingandrestype')
  }

  function searchLocations6(search: LegacyLocationSearch) {
    return service<LegacyLocationReply>('Services/LocationsWS.svc/SearchLocations6', search)
  }

  function getSearchTerms(search: string) {
    return service<unknown>('Services/LocationsWS.svc/GetSearchTerms', { search })
  }

  /** The dates are wire dates, as `convertDateToASPNET` makes them. */
  function getLocationsAvailability(
    locationIds: number[],
    startDate: string,
    endDate: string,
    timezone?: string | null,
  ) {
    const body = { locationIds, startDate, endDate, timezone }
    return service<LocationAvailability[]>(
      'Services/ReservationsWS.svc/GetReservationTimesByLocationIds',
      body,
    )
  }

  function getLocationGroupsAvailability(
    locationgroupids: number[],
    userFilters: unknown,
    startdate: string,
    enddate: string,
  ) {
    // The server gets the filters as JSON text in a single field, not as a nested object.
    const userfilters = JSON.stringify(userFilters)
    const body = { locationgroupids, userfilters, startdate, enddate }
    return service<unknown>('Services/LocationsWS.svc/GetLocationGroupsAvailability', body)
  }

  function fetchFloorPlanLadderAvailability(
    body: FloorAvailabilityRequest,
    headers?: HeaderRecord,
  ) {
    // The caller decides on the headers here, while the function of the same name in the second
    // set adds the delegate header itself.
    return webapi<number[]>(FLOOR_AVAILABILITY, body, headers)
  }

  /** No places for a group without a plan of its own. */
  async function loadFloorPlanById(id = 0): Promise<FloorPlan | []> {
    // A missing, zero or negative id gives an empty list without a request, so callers must check
    // which of the two shapes they got before using the plan.
    return id > 0 ? floorPlans.read(id) : []
  }

  return {
    endpoints: {
      getLocation: locations.read,
      getLocationList,
      getLocationsGroupsList,
      getFastLocations,
      getLocationHierarchy: () => hierarchy.read(),
      searchLocations6,
      getSearchTerms,
      getLocationFilters2: () => getLocationFilters2(client),
      getLocationsAvailability,
      getLocationGroupsAvailability,
      fetchFloorPlanLadderAvailability,
      loadFloorPlanById,
      getOccupancySettings: occupancySettings.readOrNothing,
    },
    // Each reader created above is cleared here: the batched one is cancelled, the kept ones
    // forget what they hold. A new reader needs its own line, or its answers would outlast the
    // reset.
    resetCache() {
      locations.cancel()
      hierarchy.forget()
      floorPlans.forget()
      occupancySettings.forget()
    },
  }
}

/** Places as `api` reads them. */
export function createApiPlacesEndpoints(client: Client) {
  const { webapi, report } = client

  function fetchFloorPlanLadderAvailability(body: FloorAvailabilityRequest) {
    return webapi<number[]>(FLOOR_AVAILABILITY, body, delegateAuthHeader())
  }

  // Only `search` is required. The caller's `withcount` is renamed while it is unpacked, because
  // the report query knows it as `withCount`; leaving it out asks for the count.
  function getBuildings({
    search,
    filter = [],
    fields = [],
    pageCount = 1000,
    pageOffset = 0,
    orderBy = 'name',
    orderType = 'a',
    withcount: withCount = true,
  }: BuildingsQuery) {
    // With nothing but `search` given, this is a `pageCount` of 1000 from offset 0, in ascending
    // order of `name`, with the count.
    const page = { pageCount, pageOffset, orderBy, orderType, withCount }
    return report<Building>('buildings', { search, filter, fields, ...page })
  }

  function getBuildingOccupancy(body: { locationids: number[]; datefrom: string; dateto: string }) {
    const path = 'webapi/reservations/buildingsoccupancy'
    return webapi<BuildingOccupancy[]>(path, body, delegateAuthHeader())
  }

  return {
    getLocationFilters2: () => getLocationFilters2(client),
    fetchFloorPlanLadderAvailability,
    getBuildings,
    getBuildingOccupancy,
  }
}

/**
 * Takes the client as an argument because it stands outside both closures, so each set wraps it in
 * a function that passes its own.
 */
function getLocationFilters2({ service }: Client) {
  const path = 'Services/LocationsWS.svc/GetLocationFilters2'
  return service<LocationFilterField[]>(path, { isv2: true })
}

/** Lets a cache on the way tell apart answers for other permissions, languages and zones. */
function locationCacheKey() {
  const { groupids, dbtoken, language, timezone } = host().authkit()
  // `map` makes a new array, so sorting doesn't reorder the host's own `groupids`. The order has
  // to be fixed, or the same permissions could give different keys.
  const groups = groupids.map(String).sort().join()
  // The parts are joined without separators: groups 5 and 12, token `T`, language `en` and zone
  // `UTC` give `12,5TenUTC` before encoding. An empty language falls back to the browser's. `btoa`
  // throws on characters above U+00FF, so `toHeaderText` has to come first.
  return btoa(toHeaderText(`${groups}${dbtoken}${language || navigator.language}${timezone}`))
}
