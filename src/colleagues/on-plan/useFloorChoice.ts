import { computed } from 'vue'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import type { LocationRecord } from '@/core/records/places/location'
import { sitesOf, type Site } from '@/maps/world/sites'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'

interface Given {
  /** The colleagues whose places are marked. */
  rows: () => readonly FoundColleague[]
  /** The colleague whom the user has located, who may not be in `rows`. */
  found: () => FoundColleague | undefined
  /** Goes to a floor or building with a plan of its own. */
  enter: (group: LocationRecord) => void
  showWorld: () => void
}

/** Navigation between plans: to a place, to a colleague, to the parent plan, to the world map. */
export function useFloorChoice({ rows, found, enter, showWorld }: Given) {
  const places = useLocationInfoStore()
  /** The newest choice wins over one whose plan is still being looked up. */
  let latest: symbol | undefined

  /**
   * Finds the id of a place's plan, if it has one. Returns undefined if the caller has nothing to
   * do: the place is a floor and was entered, loading failed, or a newer choice superseded this
   * one.
   */
  async function seek(locationid: number, floorplanId?: number | null) {
    const mine = (latest = Symbol())
    const group = places.groups.find(({ id }) => id === locationid)
    if (group?.directfloorplan && group.floorplanid) return enter(group)
    let plan = group?.floorplanid || floorplanId
    try {
      plan ||= (await places.loadById(locationid))?.floorplanid
    } catch (error) {
      if (mine === latest) useToastStore().addMessage(failureMessage(error))
      return
    }
    return mine === latest ? { floorplanId: plan || undefined } : undefined
  }

  return {
    seek,
    /** Cancels a pending `seek`. Call when the user chooses something else. */
    overtake: () => void (latest = undefined),
    colleagues: computed((): FoundColleague[] => {
      const colleague = found()
      const isKnown = rows().some(({ userid }) => userid === colleague?.userid)
      return colleague && !isKnown ? [...rows(), colleague] : [...rows()]
    }),
    /** Buildings on the map of the world; whether one is free may be unknown. */
    sites: (known: readonly LocationRecord[], isFree: (site: Site) => boolean | undefined) =>
      sitesOf(known, places.groups).map((site): Site => ({ ...site, isFree: isFree(site) })),
    /** To the plan above this one, or to the map of buildings. */
    leaveFloor: (parent: LocationRecord | null | undefined) =>
      parent ? enter(parent) : showWorld(),
  }
}
