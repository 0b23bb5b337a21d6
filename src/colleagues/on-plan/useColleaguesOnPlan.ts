/*
 * Turns people's stays into markers for the places on the current plan. The places visited are
 * loaded into the location store, whose cached `pids` then tell which floor or building a place
 * belongs to. The same look-up serves the markers, `inside` and `outside`, so all three agree on
 * where somebody is.
 */
import { computed, watch } from 'vue'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import type { ColleagueMarker } from '@/maps/colleagueMarker'
import type { Plan } from '@/maps/plan'
import { useContacts } from '@/people/useContacts'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { colleaguesElsewhere, peopleInside, peopleOnPlan, staysOf } from './whereabouts'

/** The colleague markers of a floor plan, and look-ups of who is inside or outside a floor. */
export function useColleaguesOnPlan(
  people: () => readonly FoundColleague[],
  plan: () => Plan | undefined,
) {
  const places = useLocationInfoStore()
  // Undefined while a place isn't cached, so where people are can change as places load.
  const pidsOf = (id: number) => places.getCachedLocation(id)?.pids

  /** Every place where one of them is that day. */
  const visited = computed(() => [
    ...new Set(staysOf(people()).map(({ locationid }) => locationid)),
  ])
  // Places that fail to load are ignored.
  watch(
    () => visited.value.join(),
    () => void Promise.allSettled(visited.value.map(places.loadById)),
    { immediate: true },
  )

  // Without a plan no place counts as being on it.
  const onPlan = computed(() =>
    peopleOnPlan(people(), (id) => !!plan()?.locationCoords.has(id), pidsOf),
  )
  // Contacts are requested only for people on the plan, not for everybody given.
  const { contactOf } = useContacts(() => [...onPlan.value.values()].flatMap((ids) => [...ids]))
  const markers = computed((): ColleagueMarker[] =>
    Array.from(onPlan.value, ([locationid, ids]) => {
      // A place with one person shows who it is, even before the contact is known; with two or
      // more it shows only their number.
      const [userid, ...others] = ids
      if (others.length) return { locationid, count: ids.size }
      const { name, profilepic } = contactOf(userid) ?? {}
      const isYou = userid === useUserStore().targetUserId
      return { locationid, userid, name, profilepic, isYou }
    }),
  )

  return {
    visited,
    markers,
    inside: (group: number, among: readonly FoundColleague[]) => peopleInside(group, among, pidsOf),
    outside: (groups: readonly number[], among: readonly FoundColleague[]) =>
      colleaguesElsewhere(among, groups, pidsOf),
  }
}
