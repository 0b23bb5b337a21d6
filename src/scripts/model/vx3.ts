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
  /** The date itself when no weekday is a working day. */
  snapToNextWorkingDay: (date: Date, depth = 0) =>
    nextWorkingDay(date, settingsService.workingDays(), depth) ?? date,
  isWorkingDay: (date: Date) =>
    settingsService.snapToNextWorkingDay(date).getTime() === date.getTime(),
  /** What searches for places have found, by all that was asked; the login token is part of that. */
  foundLocations: new Map<string, { list: ScriptView[]; showMap: boolean }>(),
}

const loginService = {
  /** The script that started last, which warnings name. */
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

/** What every script finds under this name; one object for as long as the page lives. */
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
