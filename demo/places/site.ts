import type { FloorPlan } from './floorPlans'
import type { Address, Place, WorkingHours } from './places'

/** The definition of a building, from which `createPlaces` makes the places. */
export interface Site {
  name: string
  zone: string
  address: Address
  /** From the ground up. */
  floors: Floor[]
  /** Whether the building has a drawing of its own, over those of its floors. */
  hasPlan?: boolean
}

export interface Floor {
  name: string
  level: number
  rooms?: Room[]
  zones?: Zone[]
  /** Whether the floor has a floor plan. */
  hasPlan: boolean
  picture?: FloorPlan['picture']
}

export interface Room extends Partial<Pick<Place, 'preparation' | 'cleanup' | 'groups' | 'hours'>> {
  name: string
  seats: number
  resource?: number
  video?: boolean
  projector?: boolean
  catering?: boolean
  about?: string
  hidden?: boolean
  /** Names of the rooms that it joins. */
  joins?: string[]
}

export interface Zone {
  name: string
  names: string[]
  resource: number
  equipment?: number[]
  hours?: WorkingHours
}

export function numbered(prefix: string, first: number, last: number) {
  return Array.from(
    { length: last - first + 1 },
    (_, index) => prefix + String(first + index).padStart(2, '0'),
  )
}
