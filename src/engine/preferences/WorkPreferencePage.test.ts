/*
 * Browser tests of the two preference pages, from a user's edits to the body of the save request.
 * Several of them make the same unsaved change, removing First aid, and then check what it
 * survives: a failed save, a visit to the locations, the end of the session. Others replace single
 * endpoints to see what the page still allows when something fails to load. Replies passed to
 * `serve` are used in turn, so a failure can be followed by a success.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { resetCaches } from '@/core/caches/cacheResets'
import { loadPreferences, savePreferences } from '@/core/endpoints/automaticBooking'
import { currentRouteName, go } from '@/core/navigation'
import { expectAccessible, serve, type AskedRequest } from '@/core/testing'
import { endDemoSession, signInToDemo } from '@/session/sign-in/signInToDemo'
import { showEnginePage } from '../testEngine'
import LocationPreferencePage from './locations/LocationPreferencePage.vue'
import WorkPreferencePage from './WorkPreferencePage.vue'

/**
 * Keyed by route name without the `engine.` prefix, so that tests can move between the two pages.
 */
const pages = {
  'work-preference': WorkPreferencePage,
  'location-preference': LocationPreferencePage,
}
const button = (name: string) => page.getByRole('button', { name })

test('what was changed is saved, the rest goes back as it came, and a failure keeps all', async () => {
  const { shown, demo } = await showEnginePage('work-preference', pages)
  const before = await loadPreferences()
  await button('Remove, First aid').click()
  await page.getByRole('option', { name: 'Mon' }).click()
  await page.getByRole('radio', { name: 'Quarterly' }).click()
  await expectAccessible(shown)

  // The first save fails with a 502. The second is rebuilt as a request to the demo server, so
  // that `loadPreferences` at the end reads what was really stored.
  const asked = serve('savepreferences', 502, (request: AskedRequest) =>
    demo.fetch(
      new Request('http://localhost/webapi/orvanta/savepreferences', {
        method: 'POST',
        headers: request.headers,
        body: JSON.stringify(request.body),
      }),
    ),
  )
  await button('Save').click()
  await expect
    .element(page.getByText('Your changes are still here', { exact: false }))
    .toBeVisible()
  await button('Try again').click()
  await expect.poll(currentRouteName).toBe('engine.home-page')

  // The second request is the retry. Removing First aid leaves the interests at 0b011, and
  // switching off Monday, bit 1, turns the days from 0b0111110 into 0b0111100. Colleagues and
  // locations go back as they were loaded, though under other names than they came with.
  expect(asked[1]?.body).toEqual({
    colleaguepreferences: before.usercolleagues,
    holidays: [],
    interestpreferences: 0b011,
    locationpreferences: before.locationpreferences,
    reviewschedule: { recur: 3, shouldemail: true, lastupdated: expect.any(String) },
    workschedule: { ...before.userworkschedule, days: 0b0111100 },
  })
  const after = await loadPreferences()
  expect(after).toMatchObject({
    userinterests: 0b011,
    userworkschedule: { ...before.userworkschedule, days: 0b0111100 },
  })
})

test('what another tab has saved meanwhile stays', async () => {
  await showEnginePage('work-preference', pages)
  await button('Remove, First aid').click()
  // Saved behind the page's back, after it has loaded its own copy. The user changed only the
  // interests here, so saving must not put the old holidays back. They are loaded again as
  // `userunavailability`.
  const holidays = [new Date(2030, 5, 11).getTime()]
  await savePreferences({ holidays })
  await button('Save').click()
  await expect.poll(currentRouteName).toBe('engine.home-page')
  expect(await loadPreferences()).toMatchObject({ userunavailability: holidays, userinterests: 3 })
})

test('changes last on the way to the locations and back, and no longer', async () => {
  await showEnginePage('work-preference', pages)
  await button('Remove, First aid').click()
  await button('Locations, Edit').click()

  // By keyboard: enter the tree, move to a floor and set its preference.
  const item = (name: string | RegExp) => page.getByRole('treeitem', { name })
  await expect.element(item('Harbour House')).toBeVisible()
  const house = item('Harbour House').element()
  if (house instanceof HTMLElement) house.focus()
  // ArrowRight opens the building, ArrowDown moves to its first floor and Enter opens the panel
  // for that floor.
  await userEvent.keyboard('{ArrowRight}{ArrowDown}{Enter}')
  await page.getByRole('dialog').getByRole('button', { name: 'Prefer' }).click()
  await expect.element(item('Ground floor, Prefer')).toBeVisible()
  await button('Prefer 2').click()
  await expect.element(item('Ground floor, Prefer')).toHaveTextContent('Harbour House')
  await button('Confirm').click()

  // Confirming returns to the first page, where the removal of First aid is still pending and the
  // new number of preferred locations shows.
  await expect.element(page.getByText('Running club')).toBeVisible()
  expect(page.getByText('First aid').elements()).toEqual([])
  await expect.element(page.getByRole('definition').nth(1)).toHaveTextContent('2')

  // A page other than these two ends the editing, so the unsaved removal is gone on return.
  await go({ name: 'authenticated.agenda' })
  await go({ name: 'engine.work-preference' })
  await expect.element(page.getByText('First aid')).toBeVisible()
})

test('changes are still there after the server has ended the session', async () => {
  await showEnginePage('work-preference', pages)
  await button('Remove, First aid').click()
  // The same detour drops the changes in the test before. Here the session ends first, and then
  // the edit has to outlast both the detour and the new sign-in.
  endDemoSession()
  resetCaches(['work-preference'])
  await go({ name: 'authenticated.agenda' })
  await signInToDemo()
  await go({ name: 'engine.work-preference' })
  await expect.element(page.getByText('Running club')).toBeVisible()
  expect(page.getByText('First aid').elements()).toEqual([])
})

test('who hears a touch screen read can say what they want of a whole building', async () => {
  const ask = window.matchMedia.bind(window)
  // The query `all` matches on every device, so the page believes in a coarse pointer, while other
  // queries pass unchanged. The original function is bound beforehand, since the stub would
  // otherwise call itself and `matchMedia` must be called on `window`.
  vi.stubGlobal('matchMedia', (query: string) => ask(query === '(pointer: coarse)' ? 'all' : query))
  const { shown } = await showEnginePage('location-preference', pages)
  await button('Harbour House, Mixed, Edit').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Ignore' }).click()
  await expect.element(button('Harbour House, Ignore, Edit')).toBeVisible()
  // Exact, because the name is also the beginning of the Edit button's name.
  await page.getByRole('button', { name: 'Harbour House, Ignore', exact: true }).click()
  // The floor was never set itself: it follows the choice made for its building.
  await expect.element(button('Ground floor, Ignore')).toBeVisible()
  await expectAccessible(shown)
})

test('preferences that did not come can’t be saved, and what else is missing hides nothing', async () => {
  // The preferences fail once and then come back empty, while the locations fail.
  serve('loadpreferences', 500, {})
  serve('loaduserlocationshierarchy', 500)
  await showEnginePage('work-preference', pages)
  await expect.element(page.getByText('Your preferences couldn’t be loaded.')).toBeVisible()
  expect(button('Save').elements()).toEqual([])
  await button('Try again').click()
  await expect.element(page.getByText('The locations couldn’t be loaded.')).toBeVisible()
  // Missing locations cost only their own part of the page, unlike missing preferences, which
  // leave nothing to save.
  await expect.element(button('Save')).toBeVisible()
})

test('nothing is saved until the reminder can be read, and then all six fields are', async () => {
  const prefslastupdated = { recur: 2, shouldemail: true, lastupdated: '2026-01-05T09:00:00Z' }
  // The first failure meets the page as it opens and the second meets the save, which asks for the
  // reminder again. Only the retry from the dialog gets it.
  serve('loadsettings', 500, 500, { prefslastupdated })
  const saves = serve('savepreferences', {})
  await showEnginePage('work-preference', pages)
  await expect.element(page.getByText('Your reminder couldn’t be loaded.')).toBeVisible()
  await button('Save').click()
  await expect.element(page.getByText('Your preferences weren’t saved')).toBeVisible()
  expect(saves).toEqual([])
  await page.getByRole('dialog').getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => saves[0]?.body).toMatchObject({ reviewschedule: prefslastupdated })
  // The complete set is sent although the user has edited nothing.
  expect(Object.keys(saves[0]?.body ?? {})).toHaveLength(6)
})

// No reminder has been stored yet, so its frequency comes from `userPrefReview`: 3 is taken over,
// while 0 is replaced by 1.
test.each([
  { userPrefReview: 0, recur: 1 },
  { userPrefReview: 3, recur: 3 },
])('a first reminder goes with a frequency: %o', async ({ userPrefReview, recur }) => {
  serve('loadsettings', { prefslastupdated: {}, userPrefReview })
  const saves = serve('savepreferences', {})
  await showEnginePage('work-preference', pages)
  await page.getByText('Send me a reminder').click()
  await button('Save').click()
  await expect
    .poll(() => saves[0]?.body)
    .toMatchObject({ reviewschedule: { recur, shouldemail: true } })
})

test('a lost answer is not known, and a change that is undone after it is saved as undone', async () => {
  await showEnginePage('work-preference', pages)
  const before = await loadPreferences()
  const monday = page.getByRole('option', { name: 'Mon' })
  await monday.click()
  // After a 504 the server may or may not have saved, so the page can't call it a failure as it
  // does after the 502 above.
  const saves = serve('savepreferences', 504, {})
  await button('Save').click()
  await expect.element(page.getByRole('heading', { name: /isn’t known/ })).toBeVisible()
  await button('Close').click()

  // From here on the server answers as if the lost save had gone through, with Monday off.
  const userworkschedule = { ...before.userworkschedule, days: 0b0111100 }
  serve('loadpreferences', { ...before, userworkschedule })
  // This brings back the days as first loaded. They must be sent all the same, or the server would
  // keep 0b0111100 instead of 0b0111110.
  await monday.click()
  await button('Save').click()
  await expect.poll(() => saves[1]?.body).toMatchObject({ workschedule: { days: 0b0111110 } })
})
