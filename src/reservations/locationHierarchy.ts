import { LOCATION_CATEGORIES } from '@/core/codes'
import type { LocationHierarchy, LocationRecord } from '@/core/records/location'

const PLACES = new Map<unknown, 'building' | 'floor' | 'zone'>([
  [LOCATION_CATEGORIES.BUILDING, 'building'],
  [LOCATION_CATEGORIES.FLOOR, 'floor'],
  [LOCATION_CATEGORIES.ZONE, 'zone'],
])

/** Locations by the text of their id, since attendees and links may carry either form. */
export type LocationIndex = ReadonlyMap<string, LocationRecord>

export function indexLocations(locations: readonly LocationRecord[]): LocationIndex {
  return new Map(locations.map((location) => [String(location.id), location]))
}

export function parentOf(pids: readonly number[] | undefined, locations: LocationIndex) {
  return pids?.length ? locations.get(String(pids[0])) : undefined
}

/** The zone, floor and building of a location, as far as they are among the given ones. */
export function hierarchyOf(
  locationid: number | string | undefined,
  locations: LocationIndex,
): LocationHierarchy {
  const location = locations.get(String(locationid))
  if (!location) return {}
  let place = PLACES.get(location.category)
  const hierarchy: LocationHierarchy = { [place ?? 'otherPlaceMark']: location }
  let parent = place === 'building' ? undefined : parentOf(location.pids, locations)
  while (parent) {
    // Whatever a floor lies in is its building.
    place = place === 'floor' ? 'building' : PLACES.get(parent.category)
    if (!place || hierarchy[place]) break
    hierarchy[place] = parent
    parent = place === 'building' ? undefined : parentOf(parent.pids, locations)
  }
  return hierarchy
}
