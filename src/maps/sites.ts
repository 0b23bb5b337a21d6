import type { LocationRecord } from '@/core/records/location'

/** What stands at one spot of the world: mostly a building with its floors. */
export interface Site {
  /** Of the outermost place there. */
  id: number
  name: string
  /** The first plan that somebody finds there. */
  floorplanId?: number
  /** Unknown for places without coordinates. */
  position?: { lat: number; lng: number }
  /** Whether something is free there; unknown at first. */
  isFree?: boolean
}

type Place = Pick<LocationRecord, 'id' | 'name' | 'coords' | 'floorplanid' | 'pids'>

/** Places gathered by where they are. Those without coordinates stand alone, as buttons beside the map. */
export function sitesOf(places: readonly Place[]): Site[] {
  const spots = new Map<string, Place[]>()
  for (const place of places) {
    const position = positionOf(place)
    const key = position ? `${position.lat} ${position.lng}` : `of ${outermost(place, places).id}`
    spots.set(key, [...(spots.get(key) ?? []), place])
  }
  return Array.from(spots.values(), (here) => {
    const [first] = here as [Place, ...Place[]]
    const main = outermost(first, here)
    const withPlan = [main, ...here].find(({ floorplanid }) => floorplanid)
    return {
      id: main.id,
      name: main.name,
      floorplanId: withPlan?.floorplanid ?? undefined,
      position: positionOf(main),
    }
  })
}

/** The building of a floor, as far as it is among the places. */
function outermost(place: Place, places: readonly Place[]): Place {
  const above = places.filter(({ id }) => place.pids?.includes(id))
  return above.toSorted((a, b) => (a.pids?.length ?? 0) - (b.pids?.length ?? 0))[0] ?? place
}

function positionOf({ coords }: Place) {
  // A server without the coordinates sends nothing, an empty text or zeros.
  const [lat, lng] = [Number(coords?.lat), Number(coords?.lng)]
  return (lat || lng) && Math.abs(lat) <= 90 && Math.abs(lng) <= 180 ? { lat, lng } : undefined
}
