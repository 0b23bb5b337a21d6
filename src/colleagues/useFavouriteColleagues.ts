/*
 * Joins the stored choice of favourites with a search for their reservations on one day. The
 * choice comes from the user's profile, the read uses it for its request, and `choose` saves a new
 * one and reloads the rows.
 */
import { computed } from 'vue'
import { favouriteColleagues, type ChosenColleagues } from './chosenColleagues'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { findColleagues } from '@/core/endpoints/people'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useFreshRead } from '@/ui/loading/useFreshRead'

/** The user's favourite colleagues, shared by all pages, and their reservations on a day. */
export function useFavouriteColleagues(day: () => Date = () => useServerClockStore().utcnow) {
  const { profile, KEYS } = useUserProfileStore()
  const chosen = computed(favouriteColleagues)
  const stored = () => profile.getValue<object>(KEYS.mobileWeekViewFilters)

  const { answer, ...read } = useFreshRead(async () => {
    const { users: userids, groups: collabgroupids } = chosen.value
    const isAnybody = userids.length > 0 || collabgroupids.length > 0
    // With nobody chosen, or with the setting off, the list is empty and no request is made.
    if (!isAnybody || !useSettingsStore().showFindNear) return []
    const from = startOfDay(day())
    return findColleagues({ from, to: addDays(from, 1), userids, collabgroupids })
  })

  async function choose({ users, groups }: ChosenColleagues) {
    // The stored object is spread first, so that its other filters survive. A failed save is only
    // logged, and the reload starts without waiting for the save to finish.
    const saved = profile.setKey(KEYS.mobileWeekViewFilters, { ...stored(), users, groups })
    await Promise.all([saved.catch(console.error), read.reload()])
  }

  return {
    ...read,
    rows: answer,
    chosen,
    /** Whether a choice is stored, even an empty one. */
    hasChosen: computed(() => !!stored()),
    choose,
  }
}
