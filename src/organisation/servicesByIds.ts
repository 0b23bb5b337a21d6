/*
 * Looks services up in the settings store, keeping the order and repeats of `ids`.
 */
import { useSettingsStore } from './settingsStore'

/** Unknown ids are skipped. */
export function servicesByIds(ids: readonly number[]) {
  const { availableServicesMap } = useSettingsStore()
  return ids.flatMap((id) => availableServicesMap[id] ?? [])
}
