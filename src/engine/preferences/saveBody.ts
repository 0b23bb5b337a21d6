import type {
  LocationPreferenceNode,
  UserAutobookSettings,
  WorkPreferences,
  WorkPreferencesSave,
} from '@/core/records/automaticBooking'
import { toStoredPreferences } from './locations/preferenceTree'

/** All six preferences in the form that the server takes. What wasn't changed goes back as it came. */
export function saveBody(
  preferences: WorkPreferences,
  settings: UserAutobookSettings,
  /** Only once somebody has changed it. */
  tree?: readonly LocationPreferenceNode[],
): WorkPreferencesSave {
  const stored = preferences.locationpreferences
  const { recur, shouldemail, lastupdated } = settings.prefslastupdated ?? {}
  const { days, startofday, endofday, workfromhome } = preferences.userworkschedule ?? {}
  return {
    colleaguepreferences: preferences.usercolleagues,
    holidays: preferences.userunavailability ?? [],
    interestpreferences: preferences.userinterests,
    locationpreferences: tree ? toStoredPreferences(tree, stored ?? undefined) : stored,
    reviewschedule: { recur, shouldemail, lastupdated },
    workschedule: { days, startofday, endofday, workfromhome },
  }
}
