/*
 * Searches places for a script in up to two steps, and answers a repeated search from a cache.
 * `search` asks the server for places that fit the filters and narrows the rows by name here. If
 * no row is left, it fetches search terms for the text and hands over to
 * `search_by_google_results`. Both turn the rows into script views and end in `found`, which calls
 * the callback and then fills the cache that `search` reads first.
 */
import { convertDateToASPNET } from '@/core/dates/dates'
import { getSearchTerms, searchLocations6 } from '@/core/endpoints/placeSearch'
import type {
  LegacyLocationReply,
  LegacyLocationSearch,
} from '@/core/records/places/locationSearch'
import { copyRecord } from '@/core/records/recordCopy'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { arrayFunctions } from './arrayFunctions'
import type { Callback } from './callback'
import type { ScriptView } from './scriptView'
import { vx3 } from './vx3'

type ToView = (row: object) => ScriptView
type IdsOf = (list: { get(name: string): unknown }[]) => unknown[]
type GeoData = { dist?: number }[]

/** The largest distance that the server accepts. */
const FARTHEST = 2 ** 31 - 1

/** The two place searches for scripts. Unused parameters stay, since scripts pass by position. */
export function locationSearch(toView: ToView, idsOf: IdsOf) {
  /** Searches by name; if none matches, by the server's terms for the text, such as a street. */
  async function search(
    text: string | null | undefined,
    callback: Callback | undefined,
    _reserved: unknown,
    filters: unknown,
    includeIds: unknown,
    from: Date,
    to: Date,
    reservationId: string | null,
    startIndex = 0,
    useStartIndex = false,
    _reserved2?: unknown,
    givenGeodata?: GeoData | null,
  ) {
    const geodata = givenGeodata ?? []
    const included = readIds(includeIds)
    const { token } = useAuthkitStore()
    // The token keeps results found under one login apart from those of another. The ids are read
    // into a plain array first, so that they have a JSON form to compare.
    const key = token + text + JSON.stringify(filters) + JSON.stringify(included)
    const known = vx3.settingsService.foundLocations.get(key)
    if (known) {
      // The cached views are the same objects that an earlier search handed out, so a selection
      // made then would still show.
      for (const place of known.list) place.selected = false
      callback?.(known.list, 0, false, geodata, known.showMap)
      return
    }

    // Empty or missing text becomes '', which every name includes, so all rows stay.
    const wanted = (text ?? '').trim().toLowerCase()
    const [first] = geodata
    // Must come before the request, which turns `geodata` into JSON. Changes the caller's object:
    // a distance of 3,000,000,000 becomes 2,147,483,647.
    if (first?.dist) first.dist = Math.max(-FARTHEST, Math.min(FARTHEST, first.dist))
    const answer = await searchLocations6({
      ...request(filters, included, from, to, reservationId, geodata),
      search: null,
      startIndex: useStartIndex ? startIndex : 0,
      applyPermissions: true,
      ewsIgnoreResTypes: vx3.isOutlook(),
    })
    const rows = unpackSearchLocations(answer.Locations, answer.LocationFields)
    const list = rows.filter(({ name }) => name.toLowerCase().includes(wanted)).map(toView)
    if (list.length) {
      found(key, list, answer, geodata, callback)
      return
    }
    const terms = await getSearchTerms(wanted)
    // Passes on the original key, so the same search finds this result in the cache next time and
    // skips both steps.
    await search_by_google_results(
      key,
      wanted,
      callback,
      undefined,
      filters,
      included,
      from,
      to,
      reservationId,
      0,
      false,
      undefined,
      geodata,
      terms,
    )
  }

  async function search_by_google_results(
    key: string,
    _text: string,
    callback: Callback | undefined,
    _reserved: unknown,
    filters: unknown,
    includeIds: unknown,
    from: Date,
    to: Date,
    reservationId: string | null,
    _startIndex: number,
    _useStartIndex: boolean,
    _reserved2: unknown,
    geodata: GeoData,
    searchTerms: unknown,
  ) {
    const answer = await searchLocations6({
      ...request(filters, readIds(includeIds), from, to, reservationId, geodata),
      search: searchTerms,
      startIndex: 0,
    })
    const rows = unpackSearchLocations(answer.Locations, answer.LocationFields)
    // Doesn't filter by name, because a place found by its street needn't have the text in its
    // name. An empty list is reported and cached too.
    found(key, rows.map(toView), answer, rows, callback)
  }

  // Takes a plain array as it is and reads the ids out of an array-like script list. Anything
  // else, such as null, means no ids.
  function readIds(ids: unknown): number[] {
    if (Array.isArray(ids)) return ids
    return arrayFunctions.isArray(ids) ? (idsOf(ids as ScriptList) as number[]) : []
  }

  return { search, search_by_google_results }
}

type ScriptList = { get(name: string): unknown }[]

/**
 * Builds what both searches send alike. The return type leaves out `search` and `startIndex`, so
 * each caller has to choose them.
 */
function request(
  filters: unknown,
  includelocationids: number[],
  from: Date,
  to: Date,
  reservationid: string | null,
  geodata: GeoData,
): Omit<LegacyLocationSearch, 'search' | 'startIndex'> {
  return {
    geodata: JSON.stringify(geodata ?? []),
    skiplocationids: [],
    filters: filters ? JSON.stringify(filters) : '',
    includelocationids,
    from: convertDateToASPNET(from),
    to: convertDateToASPNET(to),
    reservationid,
    limitResults: false,
  }
}

function found(
  key: string,
  list: ScriptView[],
  { Index, More, ShowMap }: LegacyLocationReply,
  around: unknown,
  callback?: Callback,
) {
  const showMap = ShowMap === true
  // Runs before the list is copied for the cache, so what the callback changes in the array at
  // once is stored too; later changes to that array aren't.
  callback?.(list, Index, More, around, showMap)
  vx3.settingsService.foundLocations.set(key, { list: [...list], showMap })
}

/** Adds each place's address and fields, in place. The response defines the fields only once. */
export function unpackSearchLocations(
  rows: LegacyLocationReply['Locations'],
  fieldDefinitions: LegacyLocationReply['LocationFields'],
) {
  // Each row may go through here once only: its `fieldsValues` list is replaced by an object keyed
  // by field id, which has no `map`. The definitions are copied per row, as each copy gets that
  // row's own value.
  return rows.map((row) => {
    const { coords, fieldsValues = [] } = row
    const values = Object.fromEntries(fieldsValues.map(({ id, value }) => [id, value]))
    return Object.assign(row, {
      calculated_address: coords?.address,
      calculated_lat: coords?.lat,
      calculated_lng: coords?.lng,
      fieldsValues: values,
      fields: copyRecord(fieldDefinitions).map((field) => ({ ...field, value: values[field.id] })),
    })
  })
}
