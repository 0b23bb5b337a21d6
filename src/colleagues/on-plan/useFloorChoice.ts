import { computed } from 'vue'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import type { LocationRecord } from '@/core/records/places/location'
import { sitesOf, type Site } from '@/maps/world/sites'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'

interface Given {
  /** Whose places are marked. */
  rows: () => readonly FoundColleague[]
  /** Whom somebody was led to, also when nobody follows them. */
  found: () => FoundColleague | undefined
  /** Goes to a floor or building with a plan of its own. */
  enter: (group: LocationRecord) => void
  showWorld: () => void
}

/** The ways from floor to floor: to a place, to a colleague, up, and out to the world. */
export function useFloorChoice({ rows, found, enter, showWorld }: Given) {
  const places = useLocationInfoStore()
  /** The newest choice wins over one whose plan is still being looked up. */
  let latest: symbol | undefined

  /**
   * The plan on which a place lies, which may be none. Nothing when there is nothing more to do: the
   * place is a floor and was entered, it couldn't be read, or something else was chosen meanwhile.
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
    /** Whoever is being led somewhere has chosen something else. */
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
