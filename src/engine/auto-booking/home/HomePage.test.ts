import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { resetCaches } from '@/core/caches/cacheResets'
import { loadUserWorkPeriods } from '@/core/endpoints/automaticBooking'
import { currentRouteName, go } from '@/core/navigation'
import { expectAccessible, serve } from '@/core/testing'
import { pause } from '@/core/waits'
import { endDemoSession, signInToDemo } from '@/session/sign-in/signInToDemo'
import { showEnginePage } from '../../testEngine'
import { useAutoBookDesksStore } from '../autoBookDesksStore'
import { fakeLine } from '../fakeLine'
import HomePage from './HomePage.vue'
import { useHomePageStore } from './homePageStore'
import { loadOfficeDays } from './storedOfficeDays'

const pages = { 'home-page': HomePage }
const button = (name: string | RegExp) => page.getByRole('button', { name })
const pickDay = async (name: string) => {
  await page.getByRole('gridcell', { name, exact: true }).click()
  await button('Confirm').click()
}

const settings = {
  hasexistingreservations: true,
  minreservationperiod: 2,
  reservationhorizon: '2026-07-31',
  prefslastupdated: { recur: 1 },
}

function atTheTenthOfJune() {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 10, 9) })
}

/** Fakes a planning server that accepts the token, and records the requested runs. */
function planning() {
  const { heard } = fakeLine(([name]) => (name === 'auth' ? [['authenticated', true]] : []))
  return () => heard.filter(([name]) => name === '/bookingschedule').length
}

test('the period on screen is the one that is booked', async () => {
  atTheTenthOfJune()
  const runs = planning()
  serve('loadsettings', settings)
  const { shown } = await showEnginePage('home-page', pages)
  await expect.element(page.getByRole('radio', { name: /Tomorrow/ })).toBeChecked()
  await expectAccessible(shown)

  await page.getByRole('radio', { name: /Next Monday/ }).click()
  await button('Other date').click()
  await pickDay('25')
  await button(/Book to/).click()
  // Two weeks at least, so the calendar begins there.
  await expect
    .element(page.getByRole('gridcell', { name: '08', exact: true }))
    .toHaveAttribute('aria-disabled', 'true')
  await pickDay('09')
  // Clearing the custom start restores the preset and keeps the end.
  await button(/Book from, .*25/).click()
  await expect.element(page.getByRole('radio', { name: /Next Monday/ })).toBeChecked()
  await button('Start booking').click()
  await expect.poll(currentRouteName).toBe('engine.auto-book-desks')
  const plan = useAutoBookDesksStore()
  expect([plan.bookFrom, plan.bookTo]).toEqual([new Date(2026, 5, 15), new Date(2026, 6, 9)])
  await expect.poll(runs).toBe(1)
})

test('a period that is too short says so, and isn’t started', async () => {
  atTheTenthOfJune()
  serve('loadsettings', { ...settings, reservationhorizon: '2026-06-24' })
  await showEnginePage('home-page', pages)
  await expect.element(page.getByText('Book at least 2 weeks.')).toBeVisible()
  await button('Start booking').click()
  await expect.element(button(/Book to/)).toHaveFocus()
  expect(currentRouteName()).toBe('engine.home-page')
})

test('who comes back is led to the plan, except from there', async () => {
  fakeLine(() => [])
  serve('loadsettings', { ...settings, autobookstatus: 1 })
  await showEnginePage('home-page', pages)
  const plan = useAutoBookDesksStore()
  void plan.start(new Date(2026, 5, 15), new Date(2026, 6, 9))
  await go({ name: 'authenticated.agenda' })
  await go({ name: 'engine.home-page' })
  await expect.poll(currentRouteName).toBe('engine.auto-book-desks')
  plan.isPutAside = true
  await go({ name: 'engine.home-page' })
  await expect.element(button('Show plan')).toBeVisible()
  expect(currentRouteName()).toBe('engine.home-page')
})

test('office days are saved as they are chosen, and have to be enough', async () => {
  await showEnginePage('home-page', pages)
  await page.getByRole('combobox').selectOptions('6 days a week')
  await expect.poll(async () => (await loadOfficeDays()).count).toBe(6)

  await button('Choose days').click()
  const answer = (day: string, name: string) =>
    page.getByRole('radiogroup', { name: day }).getByRole('radio', { name })
  await answer('Sunday', 'No').click()
  // Arrow keys change the selection.
  await answer('Saturday', 'Open').click()
  await userEvent.keyboard('{ArrowRight}')
  await expect.element(page.getByText(/You wish for 6 days/)).toBeVisible()
  await button('Confirm').click()
  await answer('Saturday', 'Yes').click()
  await button('Tuesday, All day, Edit').click()
  await page.getByRole('radio', { name: 'Custom' }).click()
  await page
    .getByRole('dialog', { name: 'Tuesday' })
    .getByRole('button', { name: 'Confirm' })
    .click()
  await expect.element(button('Tuesday, 09:00 – 17:00, Edit')).toBeVisible()
  await button('Confirm').click()
  const day = (dayofweek: number, more: object) => expect.objectContaining({ dayofweek, ...more })
  await expect
    .poll(loadUserWorkPeriods)
    .toEqual(
      expect.arrayContaining([
        day(1, { selected: false }),
        day(3, { selected: null, type: 0, startsat: 540, endsat: 1020 }),
        day(7, { selected: true }),
      ]),
    )
})

test('office days that the server didn’t take before the session ended are saved after it', async () => {
  await showEnginePage('home-page', pages)
  const saves = serve('saveuserworkperiods', 503, undefined)
  await page.getByRole('combobox').selectOptions('6 days a week')
  await expect.poll(() => saves.length).toBe(1)
  endDemoSession()
  resetCaches(['home-page'])
  await go({ name: 'authenticated.agenda' })
  await signInToDemo()
  await go({ name: 'engine.home-page' })
  await expect.poll(() => saves.length).toBe(2)
  expect(saves[1]?.body).toMatchObject({ orvantadaystobook: 6 })
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('6 days a week')
})

async function comeBack() {
  await go({ name: 'authenticated.agenda' })
  await go({ name: 'engine.home-page' })
}

test('two days a week out of three preferred ones come back as chosen', async () => {
  await showEnginePage('home-page', pages)
  await page.getByRole('combobox').selectOptions('2 days a week')
  await button('Choose days').click()
  const yes = (day: string) =>
    page.getByRole('radiogroup', { name: day }).getByRole('radio', { name: 'Yes' })
  const days = ['Monday', 'Wednesday', 'Friday']
  for (const day of days) await yes(day).click()
  await button('Confirm').click()
  await expect.poll(() => useHomePageStore().unsavedDays).toBeUndefined()

  await comeBack()
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('2 days a week')
  await button('Choose days').click()
  for (const day of days) await expect.element(yes(day)).toBeChecked()
})

test('a double press starts one run', async () => {
  const runs = planning()
  await showEnginePage('home-page', pages)
  const start = button('Start booking')
  await expect.element(start).toBeVisible()
  const element = start.element()
  const press = () => element.dispatchEvent(new MouseEvent('click'))
  press()
  // Press again after the run has started, but before the results page has loaded.
  while (!useAutoBookDesksStore().bookFrom) await Promise.resolve()
  press()
  await expect.poll(currentRouteName).toBe('engine.auto-book-desks')
  await expect.poll(runs).toBeGreaterThan(0)
  await pause(50)
  expect(runs()).toBe(1)
})

test('refused office days are told at the start, which can go on with the stored ones', async () => {
  const runs = planning()
  await showEnginePage('home-page', pages)
  const saves = serve('saveuserworkperiods', 400)
  await page.getByRole('combobox').selectOptions('6 days a week')
  await expect.element(page.getByText('Your office days weren’t saved')).toBeVisible()
  await button('Start booking').click()
  await expect.element(page.getByRole('heading', { name: /weren’t saved/ })).toBeVisible()
  expect([saves.length, runs()]).toEqual([2, 0])
  await button('Start with stored days').click()
  await expect.poll(runs).toBe(1)
  expect(saves).toHaveLength(2)
})

test('leaving the page drops refused office days', async () => {
  const runs = planning()
  await showEnginePage('home-page', pages)
  const saves = serve('saveuserworkperiods', 400)
  await page.getByRole('combobox').selectOptions('6 days a week')
  await expect.element(page.getByText('Your office days weren’t saved')).toBeVisible()
  await comeBack()
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('3 days a week')
  await button('Start booking').click()
  await expect.poll(runs).toBe(1)
  expect(saves).toHaveLength(1)
})

test('after a lost answer the office days are looked up, and else not known to be saved', async () => {
  await showEnginePage('home-page', pages)
  const saves = serve('saveuserworkperiods', 504)
  await page.getByRole('combobox').selectOptions('6 days a week')
  await expect.element(page.getByRole('alert')).toHaveTextContent('isn’t known')
  serve('loaduserworkperiods', () => saves[0]?.body)
  await button('Try again').click()
  await expect.poll(() => useHomePageStore().unsavedDays).toBeUndefined()
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
})
