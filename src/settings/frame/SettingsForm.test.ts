import { beforeEach, expect, test, vi } from 'vitest'
import { page as browser } from 'vitest/browser'
import { defineComponent, h, Suspense, type Component } from 'vue'
import { host, provideHost } from '@/core/host'
import { currentRouteName } from '@/core/navigation'
import { expectAccessible, serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserStore } from '@/people/userStore'
import { useThemeStore } from '@/profile/themeStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import { signedInPerson } from '@/session/onOtherPerson'
import { endDemoSession, signInToDemo } from '@/session/sign-in/signInToDemo'
import { useUndone } from '@/session/undone'
import OperationOverlay from '@/ui/operations/OperationOverlay.vue'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import PasswordSettingsPage from '../password/PasswordSettingsPage.vue'
import { leaveByReload, loseFirstAnswer, pass } from '../people/testSettingsPage'
import CalendarAvailabilityPage from '../preferences/CalendarAvailabilityPage.vue'
import FreeTimePage from '../preferences/FreeTimePage.vue'
import PermissionConsentPage from '../preferences/PermissionConsentPage.vue'
import ProfileSettingsPage from '../profile/ProfileSettingsPage.vue'
import ThemeSettingsPage from '../theme/ThemeSettingsPage.vue'
import WorkingDaysPage from '../working-days/WorkingDaysPage.vue'

const SAVE = 'SaveSettings'
const UNKNOWN = 'It may have been saved all the same.'
const MENU = 'authenticated.settings.index'

/** Renders a page with the data that the start-up would have loaded. */
async function showPage(settingsPage: Component) {
  const SignedInPage = defineComponent({
    async setup() {
      const { language, profile_hash } = await signInToDemo()
      await useUserProfileStore().profile.validateProfile(profile_hash)
      useSettingsStore().setLanguage(language ?? null)
      await Promise.all([
        useUserStore().loadUsers(),
        useSettingsStore().initSettings(),
        useFeatureFlagsStore().load(),
        useIntlStore().loadLanguages(),
        useThemeStore().initTheme(),
      ])
      return () => [h(settingsPage), h(ModalRoot), h(OperationOverlay)]
    },
  })
  const page = await show(
    { render: () => h(Suspense, null, { default: () => h(SignedInPage) }) },
    {},
    {},
    [{ path: '/settings', name: MENU, component: { render: () => null } }],
  )
  await expect.element(page.getByRole('heading', { level: 1 })).toBeVisible()
  await expectAccessible(page)
  return page
}

const save = () => browser.getByRole('button', { name: 'Save', exact: true })
const again = () => browser.getByRole('button', { name: 'Try again' })

function sent({ body }: AskedRequest) {
  const { usersettings, language, timezone } = body as Record<string, string>
  return { language, zone: timezone, ...JSON.parse(usersettings) } as Record<string, unknown>
}

const refusal = (message: string) => () => Response.json({ message }, { status: 400 })

let demo: Awaited<ReturnType<typeof serveDemo>>
beforeEach(async () => {
  demo = await serveDemo()
})

test('working days need a day, and a refused save is tried again as it was', async () => {
  const page = await showPage(WorkingDaysPage)
  const requests = serve(SAVE, refusal('Not today.'), undefined)
  const statuses = serve('getuserstatus', [])
  await expect.element(save()).toBeDisabled()

  const day = (name: string) => page.getByRole('option', { name, exact: true })
  for (const name of ['Mon', 'Tue', 'Wed', 'Thu', 'Fri']) await day(name).click()
  await expect.element(page.getByText('Choose at least one day.').last()).toBeVisible()
  await expect.element(save()).toBeDisabled()

  await day('Sat').click()
  await page.getByLabelText('First day of the week').selectOptions('Sunday')
  await save().click()
  await expect.element(browser.getByText('Not today.')).toBeVisible()
  expect(currentRouteName()).not.toBe(MENU)

  await again().click()
  await expect.poll(currentRouteName).toBe(MENU)
  const wanted = { workingdays: [64], startofday: '08:00:00', endofday: '18:00:00' }
  expect(requests.map(sent)).toEqual(requests.map(() => expect.objectContaining(wanted)))
  expect(requests).toHaveLength(2)
  expect(useUserProfileStore().profile.getValue('fDOW')).toBe(0)
  // Work from home is unchanged, so the statuses aren't reloaded.
  expect(statuses).toEqual([])
})

test('a new password follows the organisation’s rules, and the server’s', async () => {
  const page = await showPage(PasswordSettingsPage)
  const requests = serve(SAVE, refusal('You had this one before.'))
  const change = page.getByRole('button', { name: 'Change password' })
  const [first, second] = [
    page.getByLabelText('New password'),
    page.getByLabelText('Confirm password'),
  ]
  await first.fill('lettersonly')
  await second.fill('Short')
  await first.click()
  await expect.element(first).toHaveAccessibleDescription(/^Too simple/)
  await expect
    .element(second)
    .toHaveAccessibleDescription('Use at least 8 characters. The passwords differ.')
  await first.fill('LongEnough')
  await second.fill('LongEnough')
  await change.click()
  await expect.element(browser.getByText('You had this one before.')).toBeVisible()
  await browser.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(second).toHaveValue('LongEnough')
  await expect.element(change).toBeEnabled()
  expect(requests.map(sent)).toMatchObject([
    { newpassword: 'LongEnough', confirmpassword: 'LongEnough' },
  ])
})

test('what was entered can still be saved after a reload, but no password is kept', async () => {
  const secret = await showPage(PasswordSettingsPage)
  await secret.getByLabelText('New password').fill('LongEnough')
  leaveByReload(secret)
  expect(sessionStorage).toHaveLength(0)

  const saturday = { name: 'Sat', exact: true }
  const before = await showPage(WorkingDaysPage)
  await before.getByRole('option', saturday).click()
  leaveByReload(before)
  const after = await showPage(WorkingDaysPage)
  await expect.element(after.getByRole('option', saturday)).toHaveAttribute('aria-selected', 'true')
  await expect.element(after.getByRole('button', { name: 'Save' })).toBeEnabled()
})

test('whoever may only sign in elsewhere has no password to change', async () => {
  serve('clientmobilesettings', { view: [{ alwaysusesso: 1 }], rowcount: 1 })
  const page = await showPage(PasswordSettingsPage)
  await expect.element(page.getByLabelText('New password')).toBeDisabled()
})

test('a stored address that is none doesn’t bar the way to one’s numbers', async () => {
  serve('GetFullUsersById', [
    {
      id: 1,
      name: 'Mira Oduya',
      emails: [{ id: 1, email: 'no address' }],
      numbers: [
        { id: 4, number: '+44 1', isprimary: true, kind: 'desk' },
        { id: 5, number: '+44 2', isprimary: false },
      ],
    },
  ])
  const page = await showPage(ProfileSettingsPage)
  const requests = serve(SAVE, undefined)
  const reInitializeApp = vi.fn<() => void>()
  const app = { ...host().app(), reInitializeApp }
  provideHost({ app: () => app })

  await page.getByRole('button', { name: 'Add new' }).click()
  await expect.element(save()).toBeDisabled()
  await expect.element(page.getByLabelText('Mobile number').nth(2)).toHaveFocus()
  await page.getByLabelText('Mobile number').nth(2).fill('+44 3')
  await page.getByRole('button', { name: 'Remove' }).first().click()
  await page.getByRole('button', { name: 'Use as default' }).click()
  await save().click()
  await expect.poll(currentRouteName).toBe(MENU)
  expect(requests.map(sent)).toMatchObject([
    {
      emails: [{ email: 'no address' }],
      phones: [
        { id: 4, number: '+44 1', isprimary: false, kind: 'desk' },
        { number: '+44 3', isprimary: true },
      ],
    },
  ])
  expect(reInitializeApp).not.toHaveBeenCalled()
})

test('another language is saved before everything else, and starts the application anew', async () => {
  const page = await showPage(ProfileSettingsPage)
  const order: string[] = []
  serve('setuserlanguage', () => void order.push('language'))
  const requests = serve(SAVE, () => void order.push('settings'))
  const reInitializeApp = vi.fn(() => void order.push('start'))
  const app = { ...host().app(), reInitializeApp }
  provideHost({ app: () => app })

  await page.getByLabelText('Language').selectOptions('Deutsch')
  await save().click()
  await expect.poll(() => order).toEqual(['language', 'settings', 'start'])
  expect(requests.map(sent)).toMatchObject([{ language: 'de' }])
})

test('only the consents that were changed are saved', async () => {
  const page = await showPage(PermissionConsentPage)
  const requests = serve(SAVE, undefined)
  const { profile } = useUserProfileStore()
  await page.getByRole('checkbox', { name: /^Check in automatically/ }).click()
  await save().click()
  await expect.poll(currentRouteName).toBe(MENU)
  expect(profile.getValue('aci')).toBe('optout')
  expect(requests).toEqual([])
})

test('a theme is tried on at once, and becomes one’s own when it is saved', async () => {
  const root = document.documentElement
  const page = await showPage(ThemeSettingsPage)
  await page.getByText('Night').click()
  await expect.poll(() => root.style.colorScheme).toBe('dark')
  await expect.element(save()).toBeEnabled()
  const { profile } = useUserProfileStore()
  expect(profile.getValue('mTh')).toBe(useThemeStore().currentTheme?.id)
  await page.getByText('Harbour').click()
  await expect.element(save()).toBeDisabled()

  await page.getByText('Night').click()
  await save().click()
  await expect.poll(currentRouteName).toBe(MENU)
  expect(useThemeStore().currentTheme?.name).toBe('Night')
})

test.for([
  ['free time', FreeTimePage, 'checkbox', 'Show free time', 'mASFT'],
  ['the theme', ThemeSettingsPage, 'radio', 'Night', 'mTh'],
] as const)(
  '%s is saved once the server has it, and not before',
  async ([, form, role, name, key]) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const page = await showPage(form)
    const { profile } = useUserProfileStore()
    const former = profile.getValue(key)
    serve('SaveUserProfile', 503, (asked: AskedRequest) => pass(demo, asked))
    await page.getByRole(role, { name }).click()
    await save().click()
    await expect.element(browser.getByText(UNKNOWN)).toBeVisible()
    expect(profile.getValue(key)).toEqual(former)
    await again().click()
    await expect.poll(currentRouteName).toBe(MENU)
    expect(profile.getValue(key)).not.toEqual(former)
  },
)

async function changePassword() {
  const page = await showPage(PasswordSettingsPage)
  await page.getByLabelText('New password').fill('LongEnough')
  await page.getByLabelText('Confirm password').fill('LongEnough')
  return () => page.getByRole('button', { name: 'Change password' }).click()
}

/** The save succeeds, and this read fails from then on. */
function failAfterSave(read: string) {
  vi.spyOn(console, 'warn').mockReturnValue()
  serve(SAVE, () => void serve(read, 503))
}

test('a password is changed although the settings can’t be read afterwards', async () => {
  const change = await changePassword()
  failAfterSave('usermobilesettings')
  await change()
  await expect.poll(currentRouteName).toBe(MENU)
})

test('a password whose answer got lost is never said to be unchanged', async () => {
  const change = await changePassword()
  serve(SAVE, new Response('<html></html>', { status: 504 }), refusal('You had this one before.'))
  await change()
  const dialog = browser.getByRole('dialog', { name: /^It isn’t known whether your password/ })
  await expect.element(dialog).toHaveTextContent('try the new password first')
  await again().click()
  await expect.element(dialog).toHaveTextContent('You had this one before.')
})

test.for([
  ['succeeded', undefined, undefined],
  ['got no answer', 504, 'mobile.password.unknown'],
] as const)(
  'a login that ends after a password’s save %s doesn’t call it unchanged',
  async ([, answer, told]) => {
    const change = await changePassword()
    const takeUndone = useUndone()
    const saves = serve(SAVE, () => {
      serve('usermobilesettings', () => (endDemoSession(), 401))
      return answer
    })
    await change()
    if (answer) await again().click()
    await expect.poll(signedInPerson).toBe('')
    await signInToDemo()
    expect(saves).toHaveLength(1)
    expect(takeUndone()).toBe(told)
  },
)

test('a number is saved and shown although the person can’t be read afterwards', async () => {
  const page = await showPage(ProfileSettingsPage)
  failAfterSave('GetFullUsersById')
  await page.getByLabelText('Mobile number').first().fill('+44 7')
  await save().click()
  await expect.poll(currentRouteName).toBe(MENU)
  expect(useUserStore().userNumbers?.[0]).toMatchObject({ number: '+44 7' })
})

test('working days whose answer got lost are looked up, not sent again', async () => {
  const requests = await loseFirstAnswer(SAVE)
  const page = await showPage(WorkingDaysPage)
  await page.getByRole('option', { name: 'Sat', exact: true }).click()
  await save().click()
  await expect.poll(currentRouteName).toBe(MENU)
  expect(requests).toHaveLength(1)
})

test('a day that may have been saved can be taken back', async () => {
  const page = await showPage(WorkingDaysPage)
  const requests = serve(SAVE, new Response(null, { status: 504 }), undefined)
  const saturday = page.getByRole('option', { name: 'Sat', exact: true })
  await saturday.click()
  await save().click()
  await expect.element(browser.getByText(UNKNOWN)).toBeVisible()
  await browser.getByRole('button', { name: 'Cancel' }).click()
  // The server has applied the timed-out save after all.
  serve('usermobilesettings', { view: [{ workingdays: '126' }] })
  await saturday.click()
  await save().click()
  await expect.poll(() => requests.map(sent)[1]?.workingdays).toEqual([2, 4, 8, 16, 32])
})

test('the calendar’s consents are saved, also unchanged', async () => {
  const page = await showPage(CalendarAvailabilityPage)
  await expect.element(save()).toBeEnabled()
  await page.getByRole('checkbox', { name: /^Allow access/ }).click()
  await save().click()
  await expect.poll(currentRouteName).toBe(MENU)
  expect(useSettingsStore().userSettings).toMatchObject({
    exchangeallowavailability: '1',
    exchangecanaccesscalendar: '0',
  })
})

test('consents that a server ignores are not told as saved', async () => {
  const page = await showPage(CalendarAvailabilityPage)
  serve(SAVE, undefined)
  await page.getByRole('checkbox', { name: /^Share my availability/ }).click()
  await save().click()
  await expect.element(browser.getByText('The server didn’t take these choices.')).toBeVisible()
  expect(currentRouteName()).not.toBe(MENU)
})

test.for([
  // Other entries also list this code, as a name of theirs.
  ['Central European Standard Time', 'Central European Standard Time', /Warsaw/],
  ['Greenwich Mean Time', 'GMT Standard Time', /London/],
] as const)('“%s” shows as its zone, also after another choice', async ([timezone, code, city]) => {
  serve('usermobilesettings', { view: [{ workingdays: '62', timezone }] })
  const page = await showPage(WorkingDaysPage)
  const zone = page.getByLabelText('Time zone')
  const shown = () => (zone.element() as HTMLSelectElement).selectedOptions[0]?.text
  expect(shown()).toMatch(city)
  await zone.selectOptions('Nepal Standard Time')
  expect(shown()).toMatch(/Kathmandu/)
  await zone.selectOptions(code)
  expect(shown()).toMatch(city)
})
