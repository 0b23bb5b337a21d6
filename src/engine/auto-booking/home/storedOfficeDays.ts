import { loadUserWorkPeriods, saveUserWorkPeriods } from '@/core/endpoints/automaticBooking'
import { isSame } from '@/core/records/recordCopy'
import { isOutcomeUnknown } from '@/core/server/transport'
import { PROFILE_KEYS } from '@/profile/userPreferences'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { fromWorkPeriods, toWorkPeriods, type OfficeDays, type PreferredDay } from './officeDays'

const { SURPLUS_OFFICE_DAYS } = PROFILE_KEYS

export async function loadOfficeDays() {
  const workperiods = await loadUserWorkPeriods()
  const { profile } = useUserProfileStore()
  return fromWorkPeriods(workperiods, profile.getValue<PreferredDay[]>(SURPLUS_OFFICE_DAYS))
}

/** Saves the work periods on the server, and the surplus days in the user's profile. */
export async function storeOfficeDays(chosen: OfficeDays) {
  const { profile } = useUserProfileStore()
  const { workperiods, surplus } = toWorkPeriods(chosen)
  try {
    await saveUserWorkPeriods(chosen.count, workperiods)
  } catch (error) {
    // The save may have worked although its answer was lost.
    const stored = isOutcomeUnknown(error) && (await loadUserWorkPeriods().catch(console.error))
    if (!stored || !isSame(fromWorkPeriods(stored), fromWorkPeriods(workperiods))) throw error
  }
  if (!isSame(profile.getValue(SURPLUS_OFFICE_DAYS) ?? [], surplus))
    profile.setKey(SURPLUS_OFFICE_DAYS, surplus).catch(console.error)
}
