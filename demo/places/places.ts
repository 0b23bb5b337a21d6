import { LOCATION_CATEGORIES, type LocationCategory } from '@/core/codes'

/** A bookable place, or a group of places: a building, a floor or a zone. */
export interface Place {
  id: number
  name: string
  category?: LocationCategory
  /** Ids of its parent groups, nearest first. */
  pids: number[]
  resourcetypes: number[]
  /** Values of the place fields by their names. */
  values: Record<string, unknown>
  preparation: number
  cleanup: number
  /** The user groups that may book it; everybody when there are none. */
  groups: number[]
  /** The server's code of its time zone. */
  zone: string
  /** Overrides the default working hours. */
  hours?: WorkingHours
  address?: Address
  /** The number of a floor, 0 at the street. */
  floor?: number
  /** The plan on which it is drawn. */
  floorplanid?: number
  /** The plan shows this group itself, not just its surroundings. */
  directfloorplan?: boolean
}

export interface WorkingHours {
  /** Such as "08:00". An `end` earlier than `start` is on the next day. */
  start: string
  end: string
  /** A bitmask of weekdays; bit 0 is Sunday. */
  days: number
}

export interface Address {
  text: string
  /** Country, city, district. */
  levels: string[]
  lat: number
  lng: number
}

export class Places {
  private readonly all = new Map<number, Place>()
  private readonly within = new Map<number, Place[]>()
  private readonly joined = new Map<number, number[]>()

  constructor(places: Place[]) {
    for (const place of places) {
      this.all.set(place.id, place)
      for (const id of place.pids) {
        const inside = this.within.get(id) ?? []
        inside.push(place)
        this.within.set(id, inside)
      }
      for (const part of partsOf(place)) {
        this.join(place.id, part)
        this.join(part, place.id)
      }
    }
  }

  private join(id: number, other: number) {
    this.joined.set(id, [...(this.joined.get(id) ?? []), other])
  }

  get(id: number) {
    return this.all.get(id)
  }

  some(ids: number[]) {
    return ids.flatMap((id) => this.all.get(id) ?? [])
  }

  list() {
    return [...this.all.values()]
  }

  bookable() {
    return this.list().filter((place) => !place.category)
  }

  buildings() {
    return this.list().filter((place) => place.category === LOCATION_CATEGORIES.BUILDING)
  }

  /** Everything below a group, at any depth. */
  inside(id: number): readonly Place[] {
    return this.within.get(id) ?? []
  }

  /** The place itself, and those that can't be used at the same time: joined rooms and their parts. */
  blockedWith(id: number) {
    return [id, ...(this.joined.get(id) ?? [])]
  }

  groupOf(place: Place, category: LocationCategory) {
    return place.category === category
      ? place
      : this.some(place.pids).find((group) => group.category === category)
  }

  buildingOf(place: Place) {
    return this.groupOf(place, LOCATION_CATEGORIES.BUILDING)
  }

  /** "Anchor Room, Harbour House, Floor 2" */
  describe(place: Place) {
    const groups = this.some(place.pids)
    const building = groups.find((group) => group.category === LOCATION_CATEGORIES.BUILDING)
    const rest = groups.filter((group) => group !== building).toReversed()
    return [place, building, ...rest].flatMap((part) => part?.name ?? []).join(', ')
  }
}

export function partsOf(place: Place) {
  const parts = place.values.combinedLink
  return Array.isArray(parts) ? parts.map(Number) : []
}

export function isHidden(place: Place) {
  return !!place.values.locationHidden
}

export function mayBook(place: Place, userGroups: number[]) {
  return (
    !place.category &&
    !isHidden(place) &&
    (!place.groups.length || place.groups.some((id) => userGroups.includes(id)))
  )
}
