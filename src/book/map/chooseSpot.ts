/** What a map shows, and the place that is looked at. */
export interface Spot {
  floorplanId?: number
  locationId?: number
  /** Somebody was found there, so it needn't be free. */
  isColleague?: boolean
}

interface Found {
  /** In the order of the search, with the plan on which each lies. */
  available: readonly { id: number; floorplanid?: number | null }[]
  /** Of the places that were found, but are taken or refused. */
  unavailable: ReadonlySet<number>
  /** The plan of the floor to which the search is limited. */
  scopePlan?: number
  /** Where a place lies that the search hasn't found. */
  planOf: (id: number) => number | null | undefined
  /** The plan on which to stay while nothing is free. */
  fullPlan?: number | null
}

/** Where to look once a search is over: as near as possible to where somebody was looking. */
export function chooseSpot(
  now: Spot,
  { available, unavailable, scopePlan, planOf, fullPlan }: Found,
): Spot {
  const isOn = (plan?: number | null) => (place: (typeof available)[number]) =>
    !!place.floorplanid && place.floorplanid === plan
  const looked = available.find(({ id }) => id === now.locationId)
  const lookedPlan = now.isColleague ? planOf(now.locationId ?? 0) : looked?.floorplanid
  const floorplanId =
    scopePlan ||
    lookedPlan ||
    available.find(isOn(now.floorplanId))?.floorplanid ||
    available.find(({ floorplanid }) => floorplanid)?.floorplanid ||
    (!available.length && fullPlan) ||
    undefined
  return { floorplanId, ...lookedAt() }

  function lookedAt(): Spot {
    const { locationId } = now
    if (!locationId || !floorplanId) return {}
    // Whoever looked at a place that has gone is offered the next one.
    if (unavailable.has(locationId) && !now.isColleague)
      return { locationId: available.find(isOn(floorplanId))?.id }
    const plan = looked ? looked.floorplanid : planOf(locationId)
    return plan === floorplanId ? { locationId, isColleague: now.isColleague } : {}
  }
}
