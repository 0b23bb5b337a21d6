import { loadUserWorkPeriods, saveUserWorkPeriods } from '@/core/endpoints/automaticBooking'
import { isSame } from '@/core/records/recordCopy'
import { isOutcomeUnknown } from '@/core/server/transport'
import { PROFILE_KEYS } from '@/profile/userPreferences'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { fromWorkPeriods, toWorkPeriods, type KeptCount, type OfficeDays } from './officeDays'

const { OFFICE_DAYS_COUNT } = PROFILE_KEYS

export async function loadOfficeDays() {
  const workperiods = await loadUserWorkPeriods()
  const { profile } = useUserProfileStore()
  return fromWorkPeriods(workperiods, profile.getValue<KeptCount>(OFFICE_DAYS_COUNT))
}

/** Saves the work periods on the server, and a count that differs from them in the profile. */
export async function storeOfficeDays(chosen: OfficeDays) {
  const { profile } = useUserProfileStore()
  const { workperiods, daysToBook, kept } = toWorkPeriods(chosen)
  const former = profile.getValue<KeptCount>(OFFICE_DAYS_COUNT)
  try {
    await saveUserWorkPeriods(daysToBook, workperiods)
  } catch (error) {
    // The save may have worked although its answer was lost. The list can't confirm a new kept count.
    const stored = isOutcomeUnknown(error) && (await loadUserWorkPeriods().catch(console.error))
    if (!stored || !isSame(fromWorkPeriods(stored, former), fromWorkPeriods(workperiods, kept)))
      throw error
  }
  if (!isSame(former, kept)) profile.setKey(OFFICE_DAYS_COUNT, kept).catch(console.error)
}
