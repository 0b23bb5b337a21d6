import type {
  LocationPreferenceNode,
  UserAutobookSettings,
  WorkPreferences,
  WorkPreferencesSave,
} from '@/core/records/automaticBooking'
import { toStoredPreferences } from './locations/preferenceTree'

/** The request body with all six preferences. Unchanged ones are sent back as loaded. */
export function saveBody(
  preferences: WorkPreferences,
  settings: UserAutobookSettings,
  /** Only passed if the user has changed it. */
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
