import { LOCATION_CATEGORIES } from '@/core/codes'
import type { Organisation } from '../organisation'
import type { Person } from '../people/people'
import type { Place } from '../places/places'
import type { Reservation } from '../reservations/book'

export const ALLOW = 0
export const PREFER = 1
export const IGNORE = 2

/** A person's preferences for automatic desk booking. */
export interface DeskWishes {
  /** ALLOW, PREFER or IGNORE by place or group id. The default is ALLOW. */
  locations: Map<number, number>
  colleagues: number[]
  /** Each day as the instant of its midnight. */
  daysAway: number[]
  /** A bitmask of `interests` ids. */
  interests: number
  /** Empty until something was saved. */
  review: { recur?: number; shouldemail?: boolean; lastupdated?: string }
  daysPerWeek: number
  /** Preferences per weekday; `dayofweek` is 1 for Sunday. */
  days: DayWish[]
  /** The latest planning run. */
  run?: DeskRun
}

export interface DayWish {
  dayofweek: number
  /** Yes, no, or null for either. */
  selected: boolean | null
  /** 1 morning, 2 afternoon, 3 all day, 4 and 5 shifts, 0 from `startsat` to `endsat`. */
  type: number
  /** Minutes after midnight. */
  startsat: number
  endsat: number
}

export interface DeskRun {
  isRunning: boolean
  reservations: Reservation[]
}

export const interests = [
  'Design talks',
  'Running club',
  'First aid',
  'Choir',
  'Garden on the roof',
  'Board games',
].map((name, bit) => ({ id: 2 ** bit, name }))

const wishes = new WeakMap<Person, DeskWishes>()

export function wishesOf(person: Person, organisation: Organisation): DeskWishes {
  const known = wishes.get(person)
  if (known) return known
  const first = person.id === 1 ? firstWishes(organisation) : noWishes()
  wishes.set(person, first)
  return first
}

function noWishes(): DeskWishes {
  return {
    locations: new Map(),
    colleagues: [],
    daysAway: [],
    interests: 0,
    review: {},
    daysPerWeek: 5,
    days: [],
  }
}

function firstWishes({ places }: Organisation): DeskWishes {
  const house = places.buildings().find(({ name }) => name === 'Harbour House')
  const locations = new Map<number, number>()
  for (const place of places.inside(house?.id ?? 0)) {
    if (place.name === 'Quiet zone') locations.set(place.id, PREFER)
    if (place.category === LOCATION_CATEGORIES.FLOOR && place.floor === 0)
      locations.set(place.id, IGNORE)
  }
  return {
    ...noWishes(),
    locations,
    colleagues: [4, 5, 10],
    interests: 0b111,
    review: { recur: 2, shouldemail: true, lastupdated: new Date().toISOString() },
    daysPerWeek: 3,
  }
}

/** The preference for a place: its own, or else that of the nearest parent group with one. */
export function wishFor({ id, pids }: Place, { locations }: DeskWishes) {
  const named = [id, ...pids].find((known) => locations.has(known))
  return (named !== undefined && locations.get(named)) || ALLOW
}
