import { FORM_SELECTION, SEARCH_FILTER_KEYS } from '@/core/formCodes'
import { FIELD_DATATYPES, LOCATION_TYPES } from '@/core/codes'
import type { FastLocation } from '@/core/places/fastLocation'
import type {
  LocationFilterField,
  LocationResultRow,
  LocationSearchReply,
  LocationSearchRequest,
} from '@/core/records/places/locationSearch'
import type { LocationRecord } from '@/core/records/places/location'
import { zoneOfLocation } from '@/forms/zones/timezoneInfo'
import type { StoredFilter } from '@/profile/storedFilter'

/** What a search has found so far. */
export interface SearchResults {
  /** The latest answered request; further pages and the reservation form build on it. */
  request: LocationSearchRequest
  rows: readonly LocationResultRow[]
  /** The number of results on all pages. */
  total: number
  /** Filters that the server applied by itself. */
  calculatedfilters: LocationSearchReply['calculatedfilters']
  /** What the server says was searched, such as a building's name. */
  summary: string
}

/** Appends a further page to the rows in `held`; a new search's reply replaces them. */
export function takeReply(
  request: LocationSearchRequest,
  reply: LocationSearchReply,
  held?: SearchResults,
): SearchResults {
  const { searchid } = reply
  const goesOn = held && request.pagenumber > 0 && request.searchid === searchid
  if (!goesOn) {
    return {
      request: { ...request, searchid, pagenumber: 0 },
      rows: reply.locations,
      total: reply.totallocationcount,
      calculatedfilters: reply.calculatedfilters ?? [],
      summary: reply.locationsummary?.Text ?? '',
    }
  }
  const known = new Set(held.rows.map(({ locationid }) => locationid))
  const added = reply.locations.filter(({ locationid }) => !known.has(locationid))
  const rows = [...held.rows, ...added]
  // A page without new rows is the last one, whatever the server's total says.
  return { ...held, request, rows, total: added.length ? held.total : rows.length }
}

interface FormOfTypes {
  id: number
  resourcetypes: readonly number[]
}

/**
 * The booking form for exactly these resource types: the wanted one if it is for them, else the
 * first; 0 when there is none.
 */
export function formIdForResourceTypes(
  types: readonly (number | string)[],
  forms: readonly FormOfTypes[],
  wanted?: number,
): number {
  if (!types.length) return FORM_SELECTION.NO_FORM
  const key = keyOfTypes(types)
  const fitting = forms.filter(({ resourcetypes }) => keyOfTypes(resourcetypes) === key)
  const form = fitting.find(({ id }) => id === wanted) ?? fitting[0]
  return form?.id ?? FORM_SELECTION.NO_FORM
}

function keyOfTypes(types: readonly (number | string)[]) {
  return types.map(String).toSorted().join(';')
}

/** The default values of the filter fields, by field name. */
export function filterValuesFromFields(fields: readonly LocationFilterField[] = []): StoredFilter {
  const { RESOURCE_TYPE, LIST, BITWISE } = FIELD_DATATYPES
  const lists: number[] = [RESOURCE_TYPE, LIST, BITWISE]
  return Object.fromEntries(
    fields.flatMap(({ fieldname, datatype, value }) => {
      if (!value) return []
      const values = lists.includes(datatype) ? [value].flat() : value
      return isFilled(values) ? [[fieldname, values]] : []
    }),
  )
}

/** Stored values override the defaults. */
export function mergeFilterValues(defaults: StoredFilter, stored: StoredFilter): StoredFilter {
  const merged = { ...defaults, ...stored }
  const { locationfilter } = merged
  if (!Array.isArray(locationfilter)) return merged
  // Groups derived from addresses have non-numeric ids, which the server doesn't know.
  return { ...merged, locationfilter: locationfilter.filter((id) => !Number.isNaN(Number(id))) }
}

/** Whether a filter's value narrows the search. */
export function isFilled(value: unknown) {
  return Array.isArray(value) ? value.length > 0 : Boolean(value)
}

/**
 * Whether a stored filter can't find what its form is for: it lacks one of the form's resource types,
 * or holds places of other types.
 */
export function isBadFilter(
  { resourcetypefilter = [], locationfilter = [] }: StoredFilter,
  types: readonly number[],
  placeOf: (id: number | string) => LocationRecord | null,
): boolean {
  if (!types.length) return false
  const chosen = resourcetypefilter.map(Number)
  if (types.some((type) => !chosen.includes(type))) return true
  return locationfilter.some((id) => {
    const place = placeOf(id)
    const own = place?.locationtype === LOCATION_TYPES.LOCATION ? (place.resourcetypes ?? []) : []
    return own.length > 0 && !own.some((type) => types.includes(type))
  })
}

/** The time zones in which these places lie, as the server's codes. */
export function zonesOfPlaces(
  ids: readonly (number | string)[] = [],
  hierarchy: readonly FastLocation[] | null,
): string[] {
  if (!ids.length || !hierarchy) return []
  const wanted = new Set(ids.map(Number))
  const byId = new Map(hierarchy.map((row) => [row.id, row]))
  const zones = hierarchy
    .filter(({ id }) => wanted.has(id))
    .flatMap((row) => zoneOfLocation([row, ...row.pids.flatMap((id) => byId.get(id) ?? [])]) ?? [])
  return [...new Set(zones)]
}

/** Resource type first, then location; the others stay in the server's order. */
export function sortLocationFilters(fields: readonly LocationFilterField[]) {
  const { RESOURCE_TYPES_CODE, LOCATION_DRILLDOWN_CODE } = SEARCH_FILTER_KEYS
  const rank = ({ code }: LocationFilterField) =>
    code === RESOURCE_TYPES_CODE ? 0 : code === LOCATION_DRILLDOWN_CODE ? 1 : 2
  return fields.toSorted((a, b) => rank(a) - rank(b))
}
