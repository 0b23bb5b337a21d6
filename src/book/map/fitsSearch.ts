import { LOCATION_TYPES } from '@/core/codes'
import {
  isHiddenFrom,
  locationMatchesFilter,
  readLocationFilter,
} from '@/core/places/locationFilter'
import type { LocationRecord } from '@/core/records/places/location'
import type { LocationFilterField } from '@/core/records/places/locationSearch'
import type { StoredFilter } from '@/profile/storedFilter'

/** Returns a predicate for the places that a plan shows with these filters and user groups. */
export function fitsSearch(
  fields: readonly LocationFilterField[],
  chosen: StoredFilter,
  groupids: readonly number[],
) {
  const filter = readLocationFilter(fields, chosen)
  return (place: LocationRecord) =>
    !isHiddenFrom(place, fields, groupids) &&
    // Floors and zones aren't filtered, since they lead to other places.
    (place.locationtype !== LOCATION_TYPES.LOCATION || locationMatchesFilter(place, filter))
}
