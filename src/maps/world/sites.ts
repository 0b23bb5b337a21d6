import { LOCATION_CATEGORIES } from '@/core/codes'
import type { LocationRecord } from '@/core/records/places/location'

/** One entry of the world map: a building with its places. */
export interface Site {
  id: number
  name: string
  /** The places that it was made from. */
  places: number[]
  /** The plan that it opens with. */
  floorplanId?: number
  /** Undefined for sites that are listed instead of marked, such as those without coordinates. */
  position?: { lat: number; lng: number }
  /** Whether something is free there; unknown at first. */
  isFree?: boolean
}

type Place = Pick<LocationRecord, 'id' | 'name' | 'category' | 'coords' | 'floorplanid' | 'pids'>

/**
 * Groups places by building (looked up in `groups`), or else by coordinates. Of several buildings
 * at the same coordinates, only the first gets a position.
 */
export function sitesOf(places: readonly Place[], groups: readonly Place[] = places): Site[] {
  const buildings = groups.filter(({ category }) => category === LOCATION_CATEGORIES.BUILDING)

  const sites = new Map<string, Site>()
  const spots = new Set<string>()
  for (const place of places) {
    const building = buildings.find(({ id }) => id === place.id || place.pids?.includes(id))
    const { id, name, floorplanid } = building ?? place
    const position = positionOf(place)
    const spot = position && `${position.lat} ${position.lng}`
    const key = building || !spot ? `place ${id}` : spot
    const site = sites.get(key) ?? { id, name, places: [] }
    if (spot && !site.position && !spots.has(spot)) {
      spots.add(spot)
      site.position = position
    }
    site.places.push(place.id)
    site.floorplanId ??= floorplanid || place.floorplanid || undefined
    sites.set(key, site)
  }
  return [...sites.values()]
}

function positionOf({ coords }: Place) {
  // A server without the coordinates sends nothing, an empty text or zeros.
  const [lat, lng] = [Number(coords?.lat), Number(coords?.lng)]
  return (lat || lng) && Math.abs(lat) <= 90 && Math.abs(lng) <= 180 ? { lat, lng } : undefined
}
