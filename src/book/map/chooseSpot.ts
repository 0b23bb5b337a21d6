/** The floor plan on screen, and the current place. */
export interface Spot {
  floorplanId?: number
  locationId?: number
  /** A colleague was found at the place, so it needn't be free. */
  isColleague?: boolean
}

interface Found {
  /** The available places in search order, with their floor plan ids. */
  available: readonly { id: number; floorplanid?: number | null }[]
  /** Ids of the results that are taken or refused by a rule. */
  unavailable: ReadonlySet<number>
  /** The plan of the floor to which the search is limited. */
  scopePlan?: number
  /** Looks up the floor plan id of a place, also one that isn't among the results. */
  planOf: (id: number) => number | null | undefined
  /** The plan on which to stay while nothing is free. */
  fullPlan?: number | null
}

/** Chooses the plan and place to show after a search, as close as possible to the current ones. */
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
    // If the current place is now unavailable, move to the first available one on this plan.
    if (unavailable.has(locationId) && !now.isColleague)
      return { locationId: available.find(isOn(floorplanId))?.id }
    const plan = looked ? looked.floorplanid : planOf(locationId)
    return plan === floorplanId ? { locationId, isColleague: now.isColleague } : {}
  }
}
