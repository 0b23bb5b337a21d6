/** The device APIs available to the background script. */
export interface Phone {
  /** The runner's own store. */
  store: Map<string, string>
  /** Null while the position is unknown; throws without the location permission. */
  position: () => { latitude: number; longitude: number } | null
  notify: (notice: Notice) => void
  fetch: typeof fetch
}

export interface Notice {
  id: number
  title: string
  body: string
  scheduleAt: Date
}

type Listener = (
  resolve: (result?: unknown) => void,
  reject: (reason?: unknown) => void,
  details: unknown,
) => void

/** Runs a background script as phones do: the whole file anew for each event. */
export function createRunner(script: string, { store, position, notify, fetch }: Phone) {
  return (event: string, details: object = {}) =>
    new Promise<unknown>((resolve, reject) => {
      const listeners = new Map<string, Listener>()
      const globals = {
        addEventListener: (name: string, listener: Listener) => listeners.set(name, listener),
        CapacitorKV: {
          get: (key: string) => (store.has(key) ? { value: store.get(key) } : null),
          set: (key: string, value: string) => store.set(key, value),
          remove: (key: string) => store.delete(key),
        },
        CapacitorGeolocation: { getCurrentPosition: position },
        CapacitorNotifications: { schedule: (notices: Notice[]) => notices.forEach(notify) },
        fetch,
      }
      // oxlint-disable-next-line typescript/no-implied-eval
      new Function(...Object.keys(globals), script)(...Object.values(globals))
      // As on a phone, only JSON-serialisable data reaches the script.
      listeners.get(event)?.(resolve, reject, JSON.parse(JSON.stringify(details)))
    })
}
