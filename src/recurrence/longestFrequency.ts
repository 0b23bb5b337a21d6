import { useSettingsStore } from '@/organisation/settingsStore'

/** As far apart as one can book ahead. Where the organisation sets no limit, there is none. */
export function longestFrequency(unitsPerYear: number): number {
  const years = Number(useSettingsStore().clientSettings.advancebookingwindowinyears)
  return years > 0 ? unitsPerYear * years : Infinity
}
