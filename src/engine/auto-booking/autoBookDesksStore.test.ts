import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { provideHost } from '@/core/host'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useAutoBookDesksStore } from './autoBookDesksStore'
import { fakeLine } from './fakeLine'

const from = new Date(2026, 5, 10)
const to = new Date(2026, 6, 10)
const ENVIRONMENT = '/bookingschedule/feedback/environment'
const day = (d: string) => ({ type: 1, data: [{ d, id: 7, w: 1 }] })

function signIn(logintoken: string, userid = 1) {
  provideHost({ authkit: useAuthkitStore })
  useAuthkitStore().authData = { logintoken, userid, dbtoken: 'demo' }
}

/** Simulates a reload: session storage stays, the stores are new. */
function reload() {
  setActivePinia(createPinia())
}

test('a run waits for the server to accept the person, and is theirs alone', async () => {
  const line = fakeLine(() => [])
  signIn('first')
  const plan = useAutoBookDesksStore()
  const run = plan.start(from, to)
  await vi.waitFor(() => expect(line.heard).toEqual([['auth', 'first']]))
  line.tell('authenticated', true)
  const request = ['/bookingschedule', { from: from.toISOString(), to: to.toISOString() }]
  await vi.waitFor(() => expect(line.heard.at(-1)).toEqual(request))
  line.tell(ENVIRONMENT, { type: 1, state: 'start' })
  line.tell(ENVIRONMENT, day('2026-06-11'))
  const planned = [{ day: new Date(2026, 5, 11), location: 7 }]
  await vi.waitFor(() => expect(plan.env_data).toEqual(planned))

  // A change of language only renews the token.
  signIn('first, renewed')
  expect(plan.env_data).toEqual(planned)
  // The next user gets an empty plan and a new socket.
  useAuthkitStore().authData = {}
  await run
  expect(line.heard.at(-1)).toEqual(['close'])
  expect([plan.bookFrom, plan.env_data]).toEqual([undefined, []])
  signIn('second', 2)
  void plan.start(from, to)
  await vi.waitFor(() => expect(line.heard.at(-1)).toEqual(['auth', 'second']))
})

test('a plan is there again after a reload, and only for its person', async () => {
  const line = fakeLine(([name]) => (name === 'auth' ? [['authenticated', true]] : []))
  signIn('token')
  const plan = useAutoBookDesksStore()
  void plan.start(from, to)
  await vi.waitFor(() => expect(line.heard).toHaveLength(2))
  line.tell(ENVIRONMENT, day('2026-06-11'))
  await vi.waitFor(() => expect(plan.env_data).toHaveLength(1))

  for (let times = 0; times < 2; times++) {
    reload()
    signIn('token')
    const again = useAutoBookDesksStore()
    expect(again).toMatchObject({ state: 'unheard', bookFrom: from, bookTo: to })
    expect(again.env_data).toEqual([{ day: new Date(2026, 5, 11), location: 7 }])
    await nextTick()
  }
  // Restoring doesn't start another run.
  expect(line.heard.filter(([name]) => name === '/bookingschedule')).toHaveLength(1)
  reload()
  signIn('token', 2)
  expect(useAutoBookDesksStore().bookFrom).toBeUndefined()
  reload()
  signIn('token')
  expect(useAutoBookDesksStore().bookFrom).toBeUndefined()
})

test('only a run for another period takes the line over, and it ends with the last message', async () => {
  const line = fakeLine(([name]) => (name === 'auth' ? [['authenticated', true]] : []))
  signIn('token')
  const plan = useAutoBookDesksStore()
  const requests = () => line.heard.filter(([name]) => name === '/bookingschedule').length
  void plan.start(from, to)
  await vi.waitFor(() => expect(requests()).toBe(1))
  await plan.start(new Date(from), new Date(to))
  expect(requests()).toBe(1)
  void plan.start(from, new Date(2026, 6, 17))
  await vi.waitFor(() => expect(requests()).toBe(2))
  line.tell(ENVIRONMENT, day('2026-06-11'))
  line.tell(ENVIRONMENT, { type: 1, state: 'end' })
  await vi.waitFor(() => expect(plan.state).toBe('planned'))
  line.tell(ENVIRONMENT, day('2026-06-12'))
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(plan.env_data).toHaveLength(1)
  expect(line.heard.filter(([name]) => name === 'auth')).toHaveLength(1)
})

test('a refused person and a dropped line end the run, a slow server doesn’t', async () => {
  let isAccepted = false
  const line = fakeLine(([name]) => (name === 'auth' ? [['authenticated', isAccepted]] : []))
  signIn('token')
  const plan = useAutoBookDesksStore()
  await plan.start(from, to)
  expect(plan.state).toBe('refused')

  isAccepted = true
  const asked = () => vi.waitFor(() => expect(line.heard.at(-1)?.[0]).toBe('/bookingschedule'))
  void plan.tryAgain()
  await asked()
  line.drop()
  await vi.waitFor(() => expect(plan.state).toBe('lost'))

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  void plan.tryAgain()
  await asked()
  await vi.advanceTimersByTimeAsync(600_000)
  line.tell(ENVIRONMENT, day('2026-06-11'))
  await vi.waitFor(() => expect(plan.env_data).toHaveLength(1))
  expect(plan.state).toBe('planning')
  // Whoever gives up on it isn't bound to the same silent socket.
  plan.forget()
  await vi.waitFor(() => expect(line.heard.at(-1)).toEqual(['close']))
})
