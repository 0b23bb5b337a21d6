import { expect, test, vi } from 'vitest'
import { createActor, fromPromise } from 'xstate'
import { appMobileMachine, type Load } from './appMobileMachine'

/** Runs the chart with steps that fail the given number of times, and records the calls. */
function startUp(failures: Record<string, number> = {}) {
  const asked: string[] = []
  const step = (name: string) =>
    fromPromise(async () => {
      asked.push(name)
      if (failures[name]-- > 0) throw new Error(name)
    })
  const load = (name: Load) => ({ [name]: step(name) }) as Record<Load, ReturnType<typeof step>>
  const actor = createActor(
    appMobileMachine.provide({
      actors: {
        ...load('loadUsersInfo'),
        ...load('loadLocale'),
        ...load('loadFeatureFlags'),
        ...load('loadLookAndFeel'),
        ...load('initSettings'),
        ...load('loadLanguages'),
        awaitLogin: step('login'),
        handlePostLogin: step('profile'),
        transitionToRestore: step('link'),
        transitionToStoredMobileLaunchPage: step('launch page'),
        transitionToAuthenticatedAgenda: step('agenda'),
      },
      actions: {
        setLaunchUrl: (_, { url }) => void asked.push(`keep ${url}`),
        clearLaunchUrl: () => void asked.push('forget'),
      },
    }),
  )
  actor.start()
  const state = () => actor.getSnapshot()
  return { actor, asked, state }
}

const settled = () => new Promise((resolve) => setTimeout(resolve))

test('failed loads are tried again together, and the others are not repeated', async () => {
  const { actor, asked, state } = startUp({ loadLocale: 1, initSettings: 2 })
  await settled()
  expect(state().hasTag('loadingError')).toBe(true)
  expect(state().context.loadingProgress).toBe(4)
  // Nothing is opened until the loads are done.
  actor.send({ type: 'RESET_PATH' })
  actor.send({ type: 'URL_REOPEN', url: '/scan' })
  asked.length = 0
  actor.send({ type: 'RETRY' })
  await settled()
  expect(asked).toEqual(['loadLocale', 'initSettings'])
  expect(state().context.loadingProgress).toBe(5)
  actor.send({ type: 'RETRY' })
  await settled()
  expect(asked).toEqual(['loadLocale', 'initSettings', 'initSettings', 'link', 'forget'])
  expect(state().context.hasOpened).toBe(true)
})

test('the first page is the link, else the launch page, else the agenda, else a way to try again', async () => {
  const { actor, asked, state } = startUp({ link: 2, 'launch page': 2, agenda: 1 })
  await settled()
  expect(asked.slice(-3)).toEqual(['link', 'launch page', 'agenda'])
  expect(state().hasTag('failed')).toBe(true)
  actor.send({ type: 'RETRY' })
  await settled()
  expect(asked.slice(-4)).toEqual(['link', 'launch page', 'agenda', 'forget'])

  // Once there is a page, it stays when another one can't be opened.
  actor.send({ type: 'URL_REOPEN', url: '/scan' })
  await settled()
  expect(asked.slice(-4)).toEqual(['forget', 'keep /scan', 'link', 'forget'])
  expect(state().hasTag('failed')).toBe(false)
})

test('without the preferences it starts over after a while, or at once when asked', async () => {
  vi.useFakeTimers()
  const { actor, asked, state } = startUp({ profile: 2 })
  await vi.advanceTimersByTimeAsync(9_999)
  expect(asked).toEqual(['login', 'profile'])
  expect(state().hasTag('failed')).toBe(true)
  await vi.advanceTimersByTimeAsync(1)
  expect(asked).toEqual(['login', 'profile', 'login', 'profile'])
  actor.send({ type: 'RETRY' })
  await vi.advanceTimersByTimeAsync(1)
  expect(state().context.hasOpened).toBe(true)

  // Everything is read again, and the old page is not shown meanwhile.
  actor.send({ type: 'RE_INITIALIZE_APP' })
  expect(state().context.hasOpened).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  expect(asked.filter((name) => name === 'loadLocale')).toHaveLength(2)
  vi.useRealTimers()
})
