import type { FloorPlan } from '@/core/records/places/floorPlan'

/** A floor's picture, and the position of each place on it. */
export interface Plan {
  floorplanId: number
  imageSrc: string
  /** In the picture's pixels from its top left: x, y of a point or x1, y1, x2, y2, … of an outline. */
  locationCoords: ReadonlyMap<number, readonly number[]>
}

/** The loaded picture of a plan, with its own size in pixels. */
export interface PlanPicture {
  image: HTMLImageElement
  width: number
  height: number
}

/** Converts the server's record for the map; undefined if it has no picture. */
export function readPlan(floorplanId: number, { fields, items }: FloorPlan): Plan | undefined {
  const imageSrc = fields.find(({ fieldname }) => fieldname === 'floorplanRawFile')?.value
  if (!imageSrc) return undefined
  const locationCoords = new Map<number, number[]>()
  for (const { locationid, vectors, xcenter, ycenter } of items) {
    const coords = vectors
      ? vectors.split(',').map((entry) => Number.parseInt(entry, 10))
      : [Number(xcenter), Number(ycenter)]
    if (coords.every(Number.isFinite)) locationCoords.set(Number(locationid), coords)
  }
  return { floorplanId, imageSrc, locationCoords }
}
