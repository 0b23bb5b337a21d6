/*
 * Loads places, either whole records by id or all of them in a compact form. Lookups by id go
 * through a batched reader to `loadLocations`, which adds the field values indexed by field id.
 * Bulk reads go through `readLocationRows`, which chooses the address, sorts the rows and decodes
 * them. The readers belong to the module, so all callers share them.
 */
import { LOCATION_TYPES } from '../codes'
import { host } from '../host'
import { decodeLocationRows } from '../places/fastLocation'
import { rowsOf, withLists } from '../records/lists'
import type { CompactLocationRow, LocationRecord } from '../records/places/location'
import { batchedRead, type RecordId } from '../server/batchedRead'
import { getCdnUrl } from '../server/cdnUrl'
import { toHeaderText } from '../server/headerText'
import { HOSTDOMAIN } from '../server/hostDomain'
import { keptRead } from '../server/keptRead'
import {
  CONTEXT_VALUES,
  get,
  HTTP_HEADERS,
  reportPath,
  service,
  type Report,
} from '../server/transport'

const locations = batchedRead(loadLocations, ({ id }) => id)

const hierarchy = keptRead(() => readLocationRows('locationfieldsettingandrestypebasic'))

export const getLocation = locations.read

export async function getLocationList(locationids: RecordId[]) {
  return readLocations(await service('Services/LocationsWS.svc/GetLocations', { locationids }))
}

export async function getLocationsGroupsList() {
  return readLocations(await service('Services/LocationsWS.svc/LoadGroupsList'))
}

function readLocations(rows: LocationRecord[]) {
  return rowsOf(rows).map((row) =>
    withLists(row, 'pids', 'fields', 'resourcetypes', 'groups', 'settings'),
  )
}

export function getFastLocations() {
  return readLocationRows('locationfieldsettingandrestype')
}

/** Cached for the session. */
export function getLocationHierarchy() {
  return hierarchy.read()
}

/**
 * A field with id 3 and value `x` can then be read as `fieldsValues[3]`; if an id is repeated, its
 * last value stays.
 */
async function loadLocations(ids: RecordId[]) {
  const rows = await getLocationList(ids)
  return rows.map((row) => ({
    ...row,
    fieldsValues: Object.fromEntries(row.fields.map(({ id, value }) => [id, value])),
  }))
}

/** All places in their compact form, from the CDN if the organisation uses one. */
async function readLocationRows(view: string) {
  const path = getCdnUrl(
    reportPath(view),
    HOSTDOMAIN.value ?? location.origin,
    host().featureFlags().useCDN,
  )
  const answer = await get<Report<CompactLocationRow>>(path, {
    [HTTP_HEADERS.ORVANTA]: CONTEXT_VALUES.VX3_PUBLIC,
    orvanta_ck: locationCacheKey(),
    'order.orderby': 'id',
    'order.ordertype': 'a',
  })
  const rows = rowsOf(answer.view ?? null)
  // The request asks for order by id, but decoding gets the rows in order of `o`. Sorting before
  // the filter puts the groups in that order as well.
  rows.sort((a, b) => a.o - b.o)
  return decodeLocationRows(
    rows.filter(({ t }) => t === LOCATION_TYPES.GROUP),
    rows,
  )
}

/** Lets an HTTP cache tell apart responses for different permissions, languages and zones. */
function locationCacheKey() {
  const { groupids, dbtoken, language, timezone } = host().authkit()
  // Sorting makes the key independent of the order of the groups: 5 and 12 give `12,5` either way,
  // as they are compared as text.
  const groups = groupids.map(String).sort().join()
  return btoa(toHeaderText(`${groups}${dbtoken}${language || navigator.language}${timezone}`))
}
