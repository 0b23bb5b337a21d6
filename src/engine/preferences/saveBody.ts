import type {
  LocationPreferenceNode,
  UserAutobookSettings,
  WorkPreferences,
  WorkPreferencesSave,
} from '@/core/records/automaticBooking'
import { toStoredPreferences } from './locations/preferenceTree'

/**
 * All preferences in the form that the server takes. It replaces what it is given, so whatever is not
 * known here is left out.
 */
export function saveBody(
  preferences: WorkPreferences,
  settings?: UserAutobookSettings | null,
  /** Only once somebody has changed it. */
  tree?: readonly LocationPreferenceNode[],
): WorkPreferencesSave {
  const stored = preferences.locationpreferences ?? undefined
  const review = settings?.prefslastupdated
  const schedule = preferences.userworkschedule
  return {
    colleaguepreferences: preferences.usercolleagues ?? undefined,
    holidays: preferences.userunavailability ?? undefined,
    interestpreferences: preferences.userinterests ?? undefined,
    locationpreferences: tree ? toStoredPreferences(tree, stored) : stored,
    reviewschedule: review
      ? { recur: review.recur, shouldemail: review.shouldemail, lastupdated: review.lastupdated }
      : undefined,
    workschedule: schedule
      ? {
          days: schedule.days,
          startofday: schedule.startofday,
          endofday: schedule.endofday,
          workfromhome: schedule.workfromhome,
        }
      : undefined,
  }
}
