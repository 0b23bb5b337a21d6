import { registerPlugin, type PermissionState, type PluginListenerHandle } from '@capacitor/core'
import { promiseTimeout } from '@vueuse/core'

/** What the application asks of the phone's shell for automatic check-in. */

interface BackgroundRunner {
  checkPermissions: () => Promise<{ notifications: PermissionState }>
  requestPermissions: (options: {
    apis: 'notifications'[]
  }) => Promise<{ notifications: PermissionState }>
  dispatchEvent: (options: { label: string; event: string; details: object }) => Promise<unknown>
}

/** Of our own shell: the runner takes a position “while in use” for enough. */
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

/** The background script by its name in the shell's configuration. */
const LABEL = 'com.orvanta.kestrune.task'

/** Milliseconds. The runner may leave an event without an end. */
const PATIENCE = { answer: 5_000, registration: 30_000 }

const runner = registerPlugin<BackgroundRunner>('CapacitorBackgroundRunner')
const location = registerPlugin<BackgroundLocation>('BackgroundLocation')
const push = registerPlugin<PushNotifications>('PushNotifications')

export interface Permissions {
  /** Also while the application is closed. */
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

/** The address under which pushes reach this phone. */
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

/** Tells when somebody presses a notice, also the one that opened the application. */
export function onPushAction(heard: (action: PushAction) => void) {
  return push.addListener('pushNotificationActionPerformed', heard)
}

function inTime<Answer>(patience: number, answer: Promise<Answer>) {
  const tooLate = promiseTimeout(patience, true, 'The phone does not answer') as Promise<never>
  return Promise.race([answer, tooLate])
}
