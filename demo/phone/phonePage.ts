// Simulates a phone in `phone.html`. Runs before the application's own scripts.
import { phone, type Permission, type PhoneMemory } from './shell'

// Use the start page's URL, as on a real phone.
history.replaceState(null, '', location.href.replace('phone.html', ''))

/**
 * The key in `localStorage` that holds both the store and the permissions, so they survive a
 * reload.
 */
const MEMORY = 'demo-phone'
const questions = {
  location: 'Allow the application to use your location at all times?',
  notifications: 'Allow the application to send you notifications?',
}

/**
 * On the first visit this is an empty object, which leads to an empty store and unasked
 * permissions.
 */
const stored = JSON.parse(localStorage.getItem(MEMORY) ?? '{}')
const unasked: Record<keyof typeof questions, Permission> = {
  location: 'prompt',
  notifications: 'prompt',
}
/**
 * JSON can't hold a `Map`, so `remember` saves the store as a list of entries, which the
 * constructor takes back.
 */
const memory: PhoneMemory = {
  store: new Map(stored.store),
  permissions: { ...unasked, ...stored.permissions },
}
/**
 * Unknown until the first arrival, and again after a reload, as it isn't saved.
 */
let position: { latitude: number; longitude: number } | null = null

phone.start(memory, {
  script: async () => (await fetch('background.js')).text(),
  fetch: (...request) => fetch(...request),
  position: () => position,
  ask: (question) => confirm(questions[question]),
  notify: ({ title, body }) => notify(title, body),
  remember({ store, permissions }) {
    localStorage.setItem(MEMORY, JSON.stringify({ store: [...store], permissions }))
  },
})

/** Posts a notification to the parent page, which shows it. */
function notify(title: string, body: string) {
  parent.postMessage({ title, body }, location.origin)
}

async function readPush() {
  if (!memory.store.has('token')) throw new Error('Nobody uses automatic check-in on this phone.')
  const aud = encodeURIComponent(memory.store.get('aud') ?? '')
  const answer = await fetch(`/demo/phone/push?aud=${aud}`)
  const next = await answer.json()
  // Refusals carry JSON too, so their message can be read before the status is checked.
  if (!answer.ok) throw new Error(next.message)
  return next
}

/**
 * The keys are the names that the parent page's buttons send. Names without an action are ignored.
 */
const actions: Record<string, () => Promise<void>> = {
  async arrive() {
    const next = await readPush()
    // Set before the push is delivered, so that handling it finds the new position.
    position = next.position
    await phone.receive(next.push)
  },
  async remind() {
    const { push } = await readPush()
    phone.tap({ ...push, notificationtype: 'Foreground' })
  },
  async reset() {
    localStorage.clear()
    sessionStorage.clear()
    // The address no longer contains `phone.html`, so a plain reload would open the application
    // without the shell.
    location.replace('phone.html')
  },
}

addEventListener('message', ({ data, origin }) => {
  if (origin !== location.origin) return
  actions[data.does]?.().catch((error) => notify('Nothing happened', error.message))
})
