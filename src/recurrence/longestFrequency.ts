import { useSettingsStore } from '@/organisation/settingsStore'

/** The longest repeat interval: the advance booking window, or Infinity if there is none. */
export function longestFrequency(unitsPerYear: number): number {
  const years = Number(useSettingsStore().clientSettings.advancebookingwindowinyears)
  return years > 0 ? unitsPerYear * years : Infinity
}
