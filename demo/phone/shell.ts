import { createRunner, type Notice, type Phone } from './backgroundRunner'

export type Permission = 'prompt' | 'granted' | 'denied'

/** The state that persists while the application is closed. */
export interface PhoneMemory {
  store: Map<string, string>
  permissions: { location: Permission; notifications: Permission }
}

/** The callbacks that a page or test supplies to the simulated phone. */
export interface Surroundings extends Pick<Phone, 'position' | 'fetch'> {
  /** The background script's text. */
  script: () => Promise<string>
  /** Shows the system's permission prompt, and returns whether it was granted. */
  ask: (question: keyof PhoneMemory['permissions']) => boolean
  notify: (notice: Notice) => void
  /** Called to persist the permissions and the runner's store. */
  remember: (memory: PhoneMemory) => void
}

type Listener = (event: unknown) => void
const TAPPED = 'pushNotificationActionPerformed'

type Methods = Record<string, (options: never) => unknown>

/**
 * Simulates the native shell and its Capacitor plugins. As on a phone, it must load before the
 * application's own scripts: import it first.
 */
export const phone = installShell()

function installShell() {
  const listeners = new Map<string, Map<string, Listener>>()
  /** A notification tap, kept for the first listener: the application may still be starting. */
  let unheard: unknown
  let count = 0
  let memory: PhoneMemory
  let around: Surroundings

  function tell(name: string, event: unknown) {
    for (const heard of listeners.get(name)?.values() ?? []) heard(event)
  }

  function request(name: keyof PhoneMemory['permissions']) {
    if (memory.permissions[name] !== 'prompt') return
    memory.permissions[name] = around.ask(name) ? 'granted' : 'denied'
    around.remember(memory)
  }

  async function dispatchEvent({ event, details }: { event: string; details: object }) {
    const { script, position, notify, fetch } = around
    function positionOf() {
      if (memory.permissions.location !== 'granted') throw new Error('unauthorized')
      return position()
    }
    const phone = { store: memory.store, position: positionOf, notify, fetch }
    const answer = await createRunner(await script(), phone)(event, details)
    around.remember(memory)
    return answer
  }

  const plugins: Record<string, Methods> = {
    SplashScreen: { hide: () => {} },
    CapacitorBackgroundRunner: {
      checkPermissions: () => ({ notifications: memory.permissions.notifications }),
      requestPermissions() {
        request('notifications')
        return { notifications: memory.permissions.notifications }
      },
      dispatchEvent,
    },
    BackgroundLocation: {
      checkPermissions: () => ({ location: memory.permissions.location }),
      requestPermissions() {
        request('location')
        return { location: memory.permissions.location }
      },
    },
    PushNotifications: {
      register: () => void setTimeout(() => tell('registration', { value: 'demo-phone' })),
      unregister: () => {},
      removeListener: ({ eventName, callbackId }: { eventName: string; callbackId: string }) =>
        listeners.get(eventName)?.delete(callbackId),
    },
  }

  function addListener({ eventName }: { eventName: string }, heard: Listener) {
    const id = String(++count)
    listeners.set(eventName, (listeners.get(eventName) ?? new Map()).set(id, heard))
    if (eventName === TAPPED && unheard) setTimeout(heard, 0, unheard)
    if (eventName === TAPPED) unheard = undefined
    return id
  }

  Object.assign(globalThis, {
    CapacitorCustomPlatform: { name: 'android', plugins: {} },
    Capacitor: {
      getPlatform: () => 'android',
      PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
        name,
        methods: [
          { name: 'addListener' },
          ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' })),
        ],
      })),
      nativePromise: async (plugin: string, method: string, options: never) =>
        plugins[plugin]?.[method]?.(options),
      nativeCallback: (_plugin: string, _method: string, options: never, heard: Listener) =>
        addListener(options, heard),
    },
  })

  return {
    /** Starts the phone with its persisted state. */
    start(remembered: PhoneMemory, surroundings: Surroundings) {
      memory = remembered
      around = surroundings
      listeners.clear()
      unheard = undefined
    },
    /** Delivers a push to the background script. */
    receive: (details: object) => dispatchEvent({ event: 'autocheckin', details }),
    /** Simulates a tap on a push notification. */
    tap(data: object) {
      const event = { actionId: 'tap', notification: { data } }
      if (listeners.get(TAPPED)?.size) tell(TAPPED, event)
      else unheard = event
    },
  }
}
