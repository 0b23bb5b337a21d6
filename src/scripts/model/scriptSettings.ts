import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useSettingsStore } from '@/organisation/settingsStore'

/** The settings as scripts know them: all in one place, and some under older names. */
export function scriptSettings() {
  const settings = useSettingsStore()
  const olderNames = {
    allSettings: { categories: settings.categories },
    _resourceTypes: settings.resourceTypes,
    hideFindNear: !settings.showFindNear,
  }
  const parts = [settings, olderNames, useLocationFiltersStore()]
  return new Proxy(settings, {
    get(_, name) {
      const part = parts.find((part) => name in part)
      return part && Reflect.get(part, name)
    },
  })
}
