/*
 * Keeps the choice of followed users and groups together with a read of where they are today.
 * `choose` replaces the choice, saves it in the user's profile and reads again.
 */
import { ref } from 'vue'
import { favouriteColleagues, type ChosenColleagues } from '@/colleagues/chosenColleagues'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { findColleagues } from '@/core/endpoints/people'
import { useSettingsStore } from '@/profile/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useFreshRead } from './useFreshRead'

/** The colleagues whom the person follows, the same as in the week view, and where they are today. */
export function useFavouriteColleagues() {
  const clock = useServerClockStore()
  const { profile, KEYS } = useUserProfileStore()
  const chosen = ref(favouriteColleagues())

  const { answer, ...read } = useFreshRead(async () => {
    const { users: userids, groups: collabgroupids } = chosen.value
    const isAnybody = userids.length > 0 || collabgroupids.length > 0
    // With nobody chosen, or `showFindNear` off, the answer is an empty list and no request is
    // made.
    if (!isAnybody || !useSettingsStore().showFindNear) return []
    const from = startOfDay(clock.utcnow)
    return findColleagues({ from, to: addDays(from, 1), userids, collabgroupids })
  })

  async function choose({ users, groups }: ChosenColleagues) {
    // Set before the reload, which takes its users and groups from here.
    chosen.value = { users: [...users], groups: [...groups] }
    // The stored filters are spread first, so other settings under the same key survive. A failed
    // save is only logged, and the new rows still load.
    await Promise.all([
      profile
        .setKey(KEYS.mobileWeekViewFilters, {
          ...profile.getValue<object>(KEYS.mobileWeekViewFilters),
          ...chosen.value,
        })
        .catch(console.error),
      read.reload(),
    ])
  }

  return { ...read, rows: answer, chosen, choose }
}
