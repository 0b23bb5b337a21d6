import { FIELD_DATATYPES, LOCATION_TYPES } from '@/core/codes'
import { getFieldValuesByName, isLocationHidden } from '@/core/places/locationFields'
import { locationMatchesFilter } from '@/core/places/locationFilter'
import type { LocationRecord } from '@/core/records/places/location'
import type { StoredFilter } from '@/profile/storedFilter'

const named = {
  resourcetypefilter: 'resourcetypefilter',
  locationfilter: 'locationfilter',
  seatingCapacity: 'seatingCapacity',
  locationImages: 'locationImages',
}

/** Whether a plan shows a place to somebody who searches like this. */
export function fitsSearch(
  place: LocationRecord,
  { locationfilter = [], ...filters }: StoredFilter,
  groupids: readonly number[],
): boolean {
  if (isLocationHidden(place)) return false
  if (place.groups?.length && !place.groups.some((id) => groupids.includes(id))) return false
  // Floors and zones are ways to places.
  if (place.locationtype !== LOCATION_TYPES.LOCATION) return true
  const around = [place.id, ...(place.pids ?? [])]
  if (locationfilter.length && !locationfilter.some((id) => around.includes(Number(id))))
    return false
  const { id, locationtype, resourcetypes = [] } = place
  const fieldsValues = { ...getFieldValuesByName(place), ...bitsByName(place) }
  return locationMatchesFilter({ id, locationtype, resourcetypes, fieldsValues }, filters, named)
}

/** Some lists are sent as one number, in which each bit is an entry. */
function bitsByName({ fields = [] }: LocationRecord) {
  return Object.fromEntries(
    fields
      .filter(({ datatype }) => datatype === FIELD_DATATYPES.BITWISE)
      .map(({ fieldname, value }) => [fieldname, [value].flat().flatMap(bitsOf)]),
  )
}

function bitsOf(value: unknown) {
  const digits = [...(Number(value) || 0).toString(2)].toReversed()
  return digits.flatMap((digit, place) => (digit === '1' ? 2 ** place : []))
}
