import { distance, squaredDistanceToSegment, type Coordinate } from 'ol/coordinate.js'
import { boundingExtent, containsExtent, getArea, getCenter, type Extent } from 'ol/extent.js'
import { linearRingContainsXY } from 'ol/geom/flat/contains.js'
import { getInteriorPointOfArray } from 'ol/geom/flat/interiorpoint.js'
import type { Plan } from './plan'

/** In the picture's pixels, counted upwards as ol does. */
export interface PlaceOnPlan {
  id: number
  /** Its outline, closed; a point has none. */
  corners: Coordinate[]
  /** The position of its mark, always inside the outline. */
  middle: Coordinate
  extent: Extent
  /** It contains other places, as a zone contains desks. */
  holdsOthers: boolean
}

/** The big ones first: small ones lie on top, a room in its zone, a desk in its room. */
export function placesOnPlan(coords: Plan['locationCoords'], height: number): PlaceOnPlan[] {
  const places = [...coords]
    .map(([id, list]) => makePlace(id, list, height))
    .toSorted((a, b) => getArea(b.extent) - getArea(a.extent))
  return places.map((place) => ({ ...place, holdsOthers: holdsAny(place, places) }))
}

type Outlined = Omit<PlaceOnPlan, 'holdsOthers'>

function holdsAny({ corners, extent }: Outlined, places: readonly Outlined[]) {
  const size = getArea(extent)
  return (
    corners.length > 0 &&
    places.some((other) => getArea(other.extent) < size && containsExtent(extent, other.extent))
  )
}

function makePlace(id: number, list: readonly number[], height: number): Outlined {
  const corners: Coordinate[] = []
  for (let i = 0; i + 1 < list.length; i += 2)
    corners.push([list[i] ?? 0, height - (list[i + 1] ?? 0)])
  const [first = [0, 0]] = corners
  const extent = boundingExtent(corners)
  if (corners.length < 2) return { id, corners: [], middle: first, extent }
  corners.push(first)
  const flat = corners.flat()
  const middle = getInteriorPointOfArray(flat, 0, [flat.length], 2, getCenter(extent), 0)
  return { id, corners, middle: middle.slice(0, 2), extent }
}

/** How far apart neighbours usually lie. */
export function spacingOf(places: readonly PlaceOnPlan[]) {
  const middles = places.flatMap(({ holdsOthers, middle }) => (holdsOthers ? [] : [middle]))
  // The median of a sample: comparing each of 5,000 with each would take a second on a phone.
  const step = Math.ceil(middles.length / 50)
  const gaps = middles
    .filter((_, index) => index % step === 0)
    .map((from) =>
      middles.reduce((least, to) => Math.min(least, distance(from, to) || Infinity), Infinity),
    )
    .toSorted((a, b) => a - b)
  return gaps[gaps.length >> 1] ?? Infinity
}

interface Reach {
  /** The radius around a mark within which the mark wins over outlines. */
  mark: number
  /** The maximum distance at which a place is picked. */
  farthest: number
}

/** Picks a mark under the pointer, else the smallest outline around it, else the nearest place. */
export function placeAt(places: readonly PlaceOnPlan[], at: Coordinate, reach: Reach) {
  let shortest = reach.farthest
  let nearest: number | undefined
  for (const place of places) {
    const away = distanceTo(place, at, reach.mark)
    if (away > shortest) continue
    shortest = away
    nearest = place.id
  }
  return nearest
}

function distanceTo({ corners, middle, holdsOthers }: PlaceOnPlan, at: Coordinate, mark: number) {
  const toMark = distance(middle, at) - mark
  if (!corners.length || (toMark < 0 && !holdsOthers)) return toMark
  const flat = corners.flat()
  const [x = 0, y = 0] = at
  if (linearRingContainsXY(flat, 0, flat.length, 2, x, y)) return 0
  const sides = corners.slice(1).map((corner, index) => [corners[index] ?? corner, corner])
  return Math.sqrt(Math.min(...sides.map((side) => squaredDistanceToSegment(at, side))))
}
