import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { readPlatform } from '@/session/platform'
import { arrayFunctions } from './arrayFunctions'
import { dateFunctions } from './dateFunctions'
import { scriptSettings } from './scriptSettings'
import type { ScriptView } from './scriptView'
import { nextWorkingDay } from './workingDay'

const isMobileDevice = () => readPlatform() !== 'web'

const settingsService = {
  get settings() {
    return scriptSettings()
  },
  time: () => new Date(),
  workingDays: () => String(useSettingsStore().workingdays),
  /** Returns the date itself if there are no working days. */
  snapToNextWorkingDay: (date: Date, depth = 0) =>
    nextWorkingDay(date, settingsService.workingDays(), depth) ?? date,
  isWorkingDay: (date: Date) =>
    settingsService.snapToNextWorkingDay(date).getTime() === date.getTime(),
  /** The cache of place searches, keyed by login token, text, filters and included ids. */
  foundLocations: new Map<string, { list: ScriptView[]; showMap: boolean }>(),
}

const loginService = {
  /** The name of the script that started last, for the warning below. */
  script: '',
  get userid() {
    return useAuthkitStore().userid
  },
  get logintoken() {
    console.error(
      `Using the login token outside of a WebServicePromise is deprecated and will be removed in an upcoming version.\nLayer: ${loginService.script}.`,
    )
    return useAuthkitStore().token
  },
}

/** The `vx3` object of rule scripts; one instance, shared until the page unloads. */
export const vx3 = {
  /** Inside the Office add-in. */
  isOutlook: () => 'Office' in globalThis,
  isMobileDevice,
  isMobile: isMobileDevice,
  isRoomPanel: () => 'panelVM' in globalThis,
  settingsService,
  dateFunctions,
  arrayFunctions,
  loginService,
}
