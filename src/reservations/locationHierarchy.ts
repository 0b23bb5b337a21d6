import { LOCATION_CATEGORIES } from '@/core/codes'
import type { LocationHierarchy, LocationRecord } from '@/core/records/places/location'

const PLACES = new Map<unknown, 'building' | 'floor' | 'zone'>([
  [LOCATION_CATEGORIES.BUILDING, 'building'],
  [LOCATION_CATEGORIES.FLOOR, 'floor'],
  [LOCATION_CATEGORIES.ZONE, 'zone'],
])

/** The zone, floor and building of a location, as far as they are among the given ones. */
export function getLocationHierarchy(
  { locationid }: { locationid?: number | string },
  locations: readonly LocationRecord[],
): LocationHierarchy {
  // Keyed by string, since attendees and links carry ids as numbers or strings.
  const byId = new Map(locations.map((location) => [String(location.id), location]))
  const parentOf = ({ pids }: LocationRecord) => byId.get(String(pids?.[0]))
  const location = byId.get(String(locationid))
  if (!location) return {}
  let place = PLACES.get(location.category)
  const hierarchy: LocationHierarchy = { [place ?? 'otherPlaceMark']: location }
  let parent = place === 'building' ? undefined : parentOf(location)
  while (parent) {
    // A floor's parent counts as its building, whatever its category.
    place = place === 'floor' ? 'building' : PLACES.get(parent.category)
    if (!place || hierarchy[place]) break
    hierarchy[place] = parent
    parent = place === 'building' ? undefined : parentOf(parent)
  }
  return hierarchy
}
