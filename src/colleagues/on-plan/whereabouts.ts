import type { FoundColleague } from '@/core/records/people/foundColleague'
import type { LocationRecord } from '@/core/records/places/location'

/** Returns the ids of a place's parent groups, nearest first. */
export type PidsOf = (locationid: number) => LocationRecord['pids']

/** Who has booked where, each person once for each place. */
export function staysOf(colleagues: readonly FoundColleague[]) {
  return colleagues.flatMap(({ userid, reservations }) => {
    const places = new Set(reservations.flatMap(({ locations }) => locations))
    return Array.from(places, (locationid) => ({ userid, locationid }))
  })
}

/**
 * The people at each place of a plan. A person is shown at their desk or, if the plan doesn't show
 * it, at the nearest parent that it does show, such as the zone.
 */
export function peopleOnPlan(
  colleagues: readonly FoundColleague[],
  isOnPlan: (locationid: number) => boolean,
  pidsOf: PidsOf,
) {
  const people = new Map<number, Set<number>>()
  for (const { userid, locationid } of staysOf(colleagues)) {
    const spot = [locationid, ...(pidsOf(locationid) ?? [])].find(isOnPlan)
    if (spot) people.set(spot, (people.get(spot) ?? new Set()).add(userid))
  }
  return people
}

/** The people within a floor. */
export function peopleInside(
  group: number,
  colleagues: readonly FoundColleague[],
  pidsOf: PidsOf,
): number[] {
  const stays = staysOf(colleagues).filter(
    ({ locationid }) => locationid === group || pidsOf(locationid)?.includes(group),
  )
  return [...new Set(stays.map(({ userid }) => userid))]
}

/** The colleagues who have a place outside these floors. */
export function colleaguesElsewhere(
  colleagues: readonly FoundColleague[],
  floors: readonly number[],
  pidsOf: PidsOf,
) {
  const isHere = (id: number) =>
    floors.includes(id) || !!pidsOf(id)?.some((group) => floors.includes(group))
  return colleagues.filter((colleague) =>
    staysOf([colleague]).some(({ locationid }) => !isHere(locationid)),
  )
}

/** One visit for each place of each of a colleague's reservations. */
export function visitsOf({ userid, reservations }: FoundColleague) {
  return reservations.flatMap(({ locations, ...reservation }) =>
    locations.map((locationid) => ({ userid, locationid, ...reservation })),
  )
}

export type Visit = ReturnType<typeof visitsOf>[number]

/** The colleagues' visits to a place, earliest first. */
export function visitsAt(locationid: number, colleagues: readonly FoundColleague[]) {
  return colleagues
    .flatMap(visitsOf)
    .filter((visit) => visit.locationid === locationid)
    .toSorted((a, b) => +a.startdate - +b.startdate)
}

/** The reservation id alone isn't unique: attendees share it, as do a series' occurrences. */
export function visitKey({ userid, reservationid, startdate }: Visit) {
  return `${userid} ${reservationid} ${+startdate}`
}
