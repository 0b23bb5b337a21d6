// Import this first: on a phone, the native shell exists before the application loads.
import { phone, type Permission, type PhoneMemory } from '../../demo/phone/shell'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, Suspense } from 'vue'
import { RouterView, useRoute } from 'vue-router'
import AgendaPage from '@/agenda/AgendaPage.vue'
import { resetCaches } from '@/core/caches/cacheResets'
import { MIN_DATE } from '@/core/codes'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useGuiStore } from '@/ui/guiStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import ToastContainer from '@/ui/toasts/ToastContainer.vue'
import type { Notice } from '../../demo/phone/backgroundRunner'
import { useNotificationsStore } from './notificationsStore'
import {
  AutoCheckInNotificationListener,
  AutoCheckInOnAgenda,
  AutoCheckInSettingsPopover,
} from './phonePieces'

const REGISTRATION = 'registerpushnotification'

/**
 * Fetched once, before the tests are registered. `usePhone` hands this text to the simulated phone
 * as its background script.
 */
const script = await fetch(`${import.meta.env.BASE_URL}background.js`).then((file) => file.text())

/**
 * What the simulated phone holds and has done. `usePhone` replaces all of it, so nothing carries
 * over from one test to the next.
 */
let memory: PhoneMemory
let notices: Notice[]
let questions: string[]
/** The user's answers to the permission prompts. */
let allows: Record<string, boolean>

/**
 * Runs before each test with both permissions undecided. A test that needs others calls it again
 * before `showAgenda`.
 */
function usePhone(location: Permission = 'prompt', notifications: Permission = 'prompt') {
  memory = { store: new Map(), permissions: { location, notifications } }
  notices = []
  questions = []
  allows = { location: true, notifications: true }
  phone.start(memory, {
    script: async () => script,
    fetch: (...request) => fetch(...request),
    position: () => null,
    notify: (notice) => notices.push(notice),
    remember: () => {},
    ask(question) {
      questions.push(question)
      // Looked up when the prompt appears, so a test can still change `allows` after `usePhone`.
      // An unknown question counts as refused.
      return allows[question] ?? false
    },
  })
}

/**
 * Mounts the phone pieces around the given agenda. The setup is async, which is why it sits in
 * `Suspense`: the pieces render only after sign-in, settings and feature flags are ready. The
 * added route prints its parameters as JSON, so that a test can read where a tap led.
 */
async function showAgenda(agenda = () => h('main', h(AutoCheckInOnAgenda))) {
  const SignedIn = defineComponent({
    async setup() {
      useGuiStore().updateContainer(390, 844)
      await signInToDemo()
      await Promise.all([useSettingsStore().initSettings(), useFeatureFlagsStore().load()])
      return () => [
        h(AutoCheckInSettingsPopover),
        agenda(),
        h(AutoCheckInNotificationListener),
        h(ToastContainer, { strings: { close: 'Close', increment: '' } }),
        h(ModalRoot),
        h(RouterView),
      ]
    },
  })
  return show({ render: () => h(Suspense, null, { default: () => h(SignedIn) }) }, {}, {}, [
    {
      path: '/reservation-summary/:reservationid/:occurrencedate',
      name: 'authenticated.reservation-summary',
      component: {
        setup() {
          const route = useRoute()
          return () => JSON.stringify(route.params)
        },
      },
    },
  ])
}

/**
 * Locators search anew at each use, so the tests can share them. The offer and the settings button
 * have the same name and differ only by role.
 */
const offer = page.getByRole('dialog', { name: 'Automatic check-in' })
const banner = page.getByRole('complementary')
const settings = page.getByRole('button', { name: 'Automatic check-in' })

beforeEach(async () => {
  usePhone()
  await serveDemo()
})

test('who agrees is registered, and told so', async () => {
  const shown = await showAgenda()
  await expect.element(offer).toBeVisible()
  await expectAccessible(shown)
  await expect.element(banner).not.toBeInTheDocument()
  await offer.getByRole('button', { name: 'Allow location and notifications' }).click()
  await expect.element(banner).toHaveTextContent('Automatic check-in is on')
  // The order matters: the flow asks about notifications only once the location is granted.
  expect(questions).toEqual(['location', 'notifications'])
  expect(Object.fromEntries(memory.store)).toMatchObject({ aud: '1:1', checkinradius: '300' })
})

test('the banner can be hidden and come back, and all of it be turned off', async () => {
  // Denied notifications count as a decision, so the visit registers the phone without any prompt
  // and the banner appears.
  usePhone('granted', 'denied')
  const shown = await showAgenda()
  await banner.getByRole('button', { name: 'Close' }).click()
  await expect.element(banner).not.toBeInTheDocument()
  await settings.click()
  await offer.getByRole('checkbox', { name: 'Show the banner' }).click()
  await expect.element(banner).toBeInTheDocument()
  await expectAccessible(shown)

  await offer.getByRole('button', { name: 'Turn off automatic check-in' }).click()
  await expect.element(banner).not.toBeInTheDocument()
  await expect.element(settings).not.toBeInTheDocument()
  expect(useUserProfileStore().profile.getValue('aci')).toBe('optout')
  // The background script clears its store after an event, so the test has to poll. Of the stored
  // keys, only `aud` may remain.
  await vi.waitFor(() => expect([...memory.store.keys()]).toEqual(['aud']))
})

test('the banner stays below the days of the week while one reads on', async () => {
  usePhone('granted', 'denied')
  // Three screen heights give the page room to scroll by both offsets below.
  await showAgenda(() => h('div', { style: 'min-height: 300vh' }, h(AgendaPage)))
  await expect.element(banner).toBeVisible()
  const days = document.querySelector('main header')
  for (const offset of [60, 300]) {
    window.scrollTo(0, offset)
    // With 0 digits, the banner's top may differ from the header's bottom by less than half a
    // pixel.
    await expect
      .poll(() => banner.element().getBoundingClientRect().top)
      .toBeCloseTo(days?.getBoundingClientRect().bottom ?? 0, 0)
  }
})

test('what the phone refuses is told, and nobody is told that it is on', async () => {
  allows.location = false
  await showAgenda()
  await offer.getByRole('button', { name: 'Allow location and notifications' }).click()
  await expect.element(page.getByText('needs your location at all times').first()).toBeVisible()
  // The refusal ends the flow, so the question about notifications never comes.
  expect(questions).toEqual(['location'])
  await expect.element(offer).not.toBeInTheDocument()
  expect(useNotificationsStore().isRegistered).toBe(false)
})

test('a registration that failed is made up for at the next visit', async () => {
  // The first request is answered with 503, the second with an empty success.
  const requests = serve(REGISTRATION, 503, {})
  await showAgenda()
  await offer.getByRole('button', { name: 'Allow location and notifications' }).click()
  await expect.element(page.getByText('couldn’t be turned on').first()).toBeVisible()
  await expect.element(banner).not.toBeInTheDocument()

  // The permissions are decided by now, so this visit goes straight to renewing the registration.
  // The questions stay at the two from the first visit.
  await showAgenda()
  await expect.element(banner).toBeVisible()
  expect(questions).toHaveLength(2)
  expect(requests[1]?.body).toEqual({ fcm: { registrationtoken: 'demo-phone' } })
})

test('the offer can wait until the next start, or be refused for good', async () => {
  await showAgenda()
  await offer.getByRole('button', { name: 'Remind me later' }).click()
  await expect.element(offer).not.toBeInTheDocument()
  // Putting the offer off is noted in session storage only, so the profile has no entry.
  expect(useUserProfileStore().profile.getValue('aci')).toBeUndefined()

  // Simulate an app restart.
  sessionStorage.clear()
  // Makes the store read the emptied session storage again, which brings the offer back without a
  // new mount.
  resetCaches(['notifications'])
  await offer.getByRole('button', { name: 'Don’t allow' }).click()
  await expect.element(offer).not.toBeInTheDocument()
  expect(useNotificationsStore().auto_checkin_optout).toBe(true)
  // Both answers were given in the application's own offer, so the phone's prompts never appeared.
  expect(questions).toEqual([])
})

test.each([
  ['the person, on another phone', { aci: 'optout' }, 'enabled'],
  ['the organisation', {}, ''],
])('a phone forgets its person when %s has switched it off', async (_, profile, flag) => {
  usePhone('granted', 'granted')
  // The phone starts out as registered earlier, with a token still in the script's store. The
  // first case opts out in the profile while the flag is on; the second leaves the profile empty
  // and the flag off.
  localStorage.setItem('aci', 'registered')
  localStorage.setItem('profile_value', JSON.stringify(profile))
  memory.store.set('token', 'former')
  serve('GetFeatureFlags', { 'FF-auto-checkin': flag })
  const requests = serve(REGISTRATION, {})
  await showAgenda()
  await vi.waitFor(() => expect(memory.store.size).toBe(0))
  expect(localStorage.getItem('aci')).toBeNull()
  await expect.element(banner).not.toBeInTheDocument()
  // The granted permissions alone would lead to a renewal, so this shows that the switch-off comes
  // first.
  expect(requests).toEqual([])
})

test('a press on a notice opens its reservation, also when that starts the application', async () => {
  // This tap comes before anything is mounted, as when it launches the application, and must still
  // reach the listener. It has no date, so `MIN_DATE` is expected.
  phone.tap({ notificationtype: 'Foreground', reservationid: 7 })
  await showAgenda()
  await expect.element(page.getByText(`"7","occurrencedate":"${MIN_DATE}"`)).toBeInTheDocument()
  phone.tap({ notificationtype: 'Foreground', reservationid: 9, occurrencedate: '2026-06-21' })
  await expect.element(page.getByText('"9","occurrencedate":"2026-06-21"')).toBeInTheDocument()
  // A notice of another type is ignored, so the page stays at reservation 9.
  phone.tap({ notificationtype: 'Background', reservationid: 8 })
  await expect.element(page.getByText('"9"')).toBeInTheDocument()
})

test('support can read the background script’s log', async () => {
  usePhone('granted', 'granted')
  serve('GetFeatureFlags', { 'FF-auto-checkin': 'enabled', 'FF-autocheckin-debug': 'enabled' })
  await showAgenda()
  // The banner needs a finished registration, and the debug setting is sent before that. Waiting
  // here ensures that the script has the setting when the push arrives.
  await expect.element(banner).toBeVisible()
  // The signed-in person's `aud` is '1:1', so this push is meant for another.
  await phone.receive({ aud: 'somebody else' })
  const lines = (await useNotificationsStore().background_logs()).split('\n')
  // Compares the second field of each line, split at semicolons. The newest line comes first, so
  // '50' is the oldest.
  expect(lines.map((line) => line.split(';')[1])).toEqual(['510', '200', '50'])
})
