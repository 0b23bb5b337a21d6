import { registerPlugin, type PermissionState, type PluginListenerHandle } from '@capacitor/core'
import { promiseTimeout } from '@vueuse/core'

/** The native plugin calls that automatic check-in uses. */

interface BackgroundRunner {
  checkPermissions: () => Promise<{ notifications: PermissionState }>
  requestPermissions: (options: {
    apis: 'notifications'[]
  }) => Promise<{ notifications: PermissionState }>
  dispatchEvent: (options: { label: string; event: string; details: object }) => Promise<unknown>
}

/** Our own plugin, needed because the runner accepts “while in use” location access as enough. */
interface BackgroundLocation {
  checkPermissions: () => Promise<{ location: PermissionState }>
  requestPermissions: () => Promise<{ location: PermissionState }>
}

interface PushNotifications {
  register: () => Promise<void>
  unregister: () => Promise<void>
  addListener: <Name extends keyof PushEvents>(
    name: Name,
    heard: (event: PushEvents[Name]) => void,
  ) => Promise<PluginListenerHandle>
}

interface PushEvents {
  registration: { value: string }
  registrationError: { error: string }
  pushNotificationActionPerformed: PushAction
}

export interface PushAction {
  actionId: string
  notification: { data?: Record<string, unknown> }
}

/** The background script's label in the native shell's configuration. */
const LABEL = 'com.orvanta.kestrune.task'

/** Timeouts in milliseconds. The runner may never finish an event. */
const PATIENCE = { answer: 5_000, registration: 30_000 }

const runner = registerPlugin<BackgroundRunner>('CapacitorBackgroundRunner')
const location = registerPlugin<BackgroundLocation>('BackgroundLocation')
const push = registerPlugin<PushNotifications>('PushNotifications')

export interface Permissions {
  /** Permission to use the location even while the app is closed. */
  location?: PermissionState
  notifications?: PermissionState
}

export async function checkPermissions(): Promise<Permissions> {
  const [{ notifications }, always] = await Promise.all([
    runner.checkPermissions(),
    location.checkPermissions(),
  ])
  return { notifications, location: always.location }
}

export function requestLocationPermission(): Promise<Permissions> {
  return location.requestPermissions()
}

export async function requestNotificationPermission(): Promise<Permissions> {
  const { notifications } = await runner.requestPermissions({ apis: ['notifications'] })
  return { notifications }
}

/** Sends an event to the background script. */
export function dispatch(event: string, details: object = {}) {
  return inTime(PATIENCE.answer, runner.dispatchEvent({ label: LABEL, event, details }))
}

/** Registers for push notifications and resolves with this phone's push token. */
export async function registerPush(): Promise<string> {
  const listeners: PluginListenerHandle[] = []
  try {
    const address = new Promise<string>((resolve, reject) => {
      async function start() {
        listeners.push(
          await push.addListener('registration', ({ value }) => resolve(value)),
          await push.addListener('registrationError', ({ error }) => reject(new Error(error))),
        )
        await push.register()
      }
      start().catch(reject)
    })
    return await inTime(PATIENCE.registration, address)
  } finally {
    for (const listener of listeners) listener.remove().catch(console.error)
  }
}

export function unregisterPush() {
  return inTime(PATIENCE.answer, push.unregister())
}

/** Listens for taps on notifications, including the tap that launched the app. */
export function onPushAction(heard: (action: PushAction) => void) {
  return push.addListener('pushNotificationActionPerformed', heard)
}

function inTime<Answer>(patience: number, answer: Promise<Answer>) {
  const tooLate = promiseTimeout(patience, true, 'The phone does not answer') as Promise<never>
  return Promise.race([answer, tooLate])
}
