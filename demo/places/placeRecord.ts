/*
 * Builds two records from a place: a full one with forms, address and settings, and a compact one
 * with short keys. Both get their working hours from the same helper and walk the same field
 * definitions. The full record drops just the undefined values, the compact one drops falsy values
 * and images too.
 */
import { FIELD_DATATYPES, LOCATION_CATEGORIES, LOCATION_TYPES } from '@/core/codes'
import { WORKING_TIME_SETTING_KEYS } from '@/core/formCodes'
import type { CompactLocationRow } from '../../src/core/records/places/location'
import { forms } from '../settings/forms'
import { placeFields, type PlaceField } from './placeFields'
import type { Place, Places } from './places'

/** The full record of a place. */
export function placeRecord(place: Place, places: Places, origin: string) {
  const { id, name, category, pids, resourcetypes, groups, zone, floor } = place
  // The coordinates come from the building, which is the place itself if it is one. Without a
  // building among its groups, a place has no `coords`.
  const address = places.buildingOf(place)?.address
  return {
    id,
    name,
    locationtype: category ? LOCATION_TYPES.GROUP : LOCATION_TYPES.LOCATION,
    category: category ?? 0,
    pids,
    resourcetypes,
    formids: forms
      .filter((form) => form.resourcetypes.some((type: number) => resourcetypes.includes(type)))
      .map(({ id }) => id),
    groups,
    floor,
    displayorder: displayOrder(place),
    floorplanid: place.floorplanid ?? 0,
    directfloorplan: !!place.directfloorplan,
    preparationTime: place.preparation,
    cleanupTime: place.cleanup,
    leadTime: 0,
    cleanupLead: 0,
    timezone: zone,
    address: place.address?.text,
    coords: address && { address: place.address?.text, lat: address.lat, lng: address.lng },
    settings: workingTime(place).map(([id, value]) => ({ id, value })),
    fields: placeFields.flatMap((field) => {
      const value = fieldValue(place, field, origin)
      return value === undefined ? [] : { groups: [], ...field, forms: [], value }
    }),
  }
}

/** The higher a floor, the higher its number. */
function displayOrder({ id, category, floor = 0 }: Place) {
  // Level −2 gives 98 and level 4 gives 104, so basements sort below the street without negative
  // numbers.
  return category === LOCATION_CATEGORIES.FLOOR ? 100 + floor : id
}

function workingTime({ zone, hours }: Place): [string, string][] {
  // 62 is binary 111110, bits 1 to 5, so the default is Monday to Friday.
  const { start, end, days } = hours ?? { start: '07:00', end: '20:00', days: 62 }
  return [
    [WORKING_TIME_SETTING_KEYS.TIMEZONE, zone],
    [WORKING_TIME_SETTING_KEYS.START_OF_DAY, `${start}:00`],
    [WORKING_TIME_SETTING_KEYS.END_OF_DAY, `${end}:00`],
    [WORKING_TIME_SETTING_KEYS.WORKING_DAYS, String(days)],
  ]
}

function fieldValue({ id, values }: Place, { fieldname, datatype }: PlaceField, origin: string) {
  // An image field holds a mere flag. If it is set, a one-item list with a URL made from the place
  // id replaces it; a false flag is returned unchanged.
  const value = values[fieldname]
  if (datatype !== FIELD_DATATYPES.IMAGES || !value) return value
  const image = `${origin}/webapi/Image/places/${id}`
  return [{ image, thumbnail: image }]
}

/** The compact record of a place, used in the list of all places. */
export function compactPlace(place: Place, withFields: boolean): CompactLocationRow {
  const { id, name, category, pids, groups, resourcetypes, address, preparation, cleanup } = place
  const [p1, p2, p3] = address?.levels ?? []
  return {
    id,
    n: name,
    t: category ? LOCATION_TYPES.GROUP : LOCATION_TYPES.LOCATION,
    o: id,
    pid: pids.toReversed(),
    rt: resourcetypes,
    gid: groups,
    p: preparation,
    c: cleanup,
    co: address ? [{ a: address.text, p1, p2, p3 }] : null,
    f: placeFields
      .filter(({ fieldname }) => withFields || fieldname === 'locationHidden')
      .flatMap(({ id, fieldname, datatype }) => {
        const value = place.values[fieldname]
        if (!value || datatype === FIELD_DATATYPES.IMAGES) return []
        // A list yields one entry per element, each with the id of the field, not of the place. A
        // flag that is true becomes 1.
        return [value].flat().map((each) => {
          return typeof each === 'string' ? { id, t: each } : { id, n: Number(each) }
        })
      }),
    s: workingTime(place).map(([n, v]) => ({ n, v })),
  }
}
