/*
 * Exercises the scheduler page in a real browser against the demo server: its grid, filters,
 * search, side panels and booking form. `open` stores a test's preferences, and `SignedInPage`
 * then signs in, loads what the page relies on and writes them to the profile before it renders
 * the page. Tests replace single endpoints with `serve`, to fail, delay or alter an answer, and
 * forward to `demo` what should still work. Flipping `isOpen` unmounts and mounts the page within
 * the same document, which stands in for a reload.
 */
import { beforeEach, expect, test } from 'vitest'
import { page as browser, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick, ref, Suspense } from 'vue'
import { expectAccessible, serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { filterKey, useUserProfileStore } from '@/profile/userProfileStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useGuiStore } from '@/ui/guiStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { enterScheduler } from './enterScheduler'
import SchedulerPage from './SchedulerPage.vue'

const ROOMS = 2
const OCCURRENCES = 'loadreservationoccurrences'

let demo: Awaited<ReturnType<typeof serveDemo>>
/**
 * Read once, while `SignedInPage` is set up, so `open` has to assign it before it calls `show`.
 */
let preferences: Record<string, unknown> = {}
/**
 * Shared by all tests in the file, so a test that closes the page has to open it again.
 */
const isOpen = ref(true)

const SignedInPage = defineComponent({
  async setup() {
    await signInToDemo('scheduler')
    await Promise.all([
      useUserStore().loadUsers(),
      useSettingsStore().initSettings(),
      useFeatureFlagsStore().load(),
    ])
    const { profile, KEYS } = useUserProfileStore()
    // Written before the test's own preferences, so that one of those with the same key wins.
    await profile.setKey(KEYS.schedulerDefaultForm, ROOMS)
    for (const [key, value] of Object.entries(preferences)) await profile.setKey(key, value)
    useGuiStore().updateContainer(1200, 800)
    // The page is created only after the setup above has finished, so it never sees a profile
    // without the stored keys.
    return () => isOpen.value && h(SchedulerPage)
  },
})

function open(stored: Record<string, unknown> = {}) {
  preferences = stored
  return show({
    // The setup of `SignedInPage` is asynchronous, and Vue renders such a component only inside
    // `Suspense`. `ModalRoot` stands beside it for the dialogs that the page opens.
    render: () => h(Suspense, null, { default: () => h('div', [h(SignedInPage), h(ModalRoot)]) }),
  })
}

const button = (name: string | RegExp) => browser.getByRole('button', { name, exact: true })

beforeEach(async () => {
  // Set before each test, because one of them makes the window lower.
  await browser.viewport(1200, 800)
  demo = await serveDemo()
  // The poll never answers, so that nothing reloads by itself.
  serve('Pull', () => new Promise(() => {}))
})

test('shows the places of a booking form, without those that are hidden', async () => {
  const shown = await open()
  await expect.element(shown.getByText('Conference Hall West').first()).toBeVisible()
  // `query` looks just once and doesn't wait, so this means something only after another place has
  // been seen.
  expect(shown.getByText('Archive').query()).toBeNull()
  // Cards render a moment after their placeholders.
  const events = () => [...shown.element().querySelectorAll('.lane-event')]
  // `every` is true for an empty list, so the length has to be checked as well, or the poll would
  // end before any card exists.
  await expect
    .poll(() => events().length > 0 && events().every((event) => event.textContent))
    .toBeTruthy()
  await expectAccessible(shown)
})

test('more places than fit are told, with the way to the filters', async () => {
  const shown = await open({ schDF: 1 })
  await expect.element(shown.getByText('2.101').first()).toBeVisible()
  const grid = shown.element().querySelector('.lane-grid')
  // Far more than the grid's width; the browser stops at the end, where the message stands.
  grid?.scrollTo({ left: 1e6 })
  await expect.element(shown.getByText('100 places are shown')).toBeVisible()
  await shown.getByRole('button', { name: 'Filters' }).click()
  await expect.element(browser.getByRole('dialog', { name: 'Filters' })).toBeVisible()
})

test('without any place left, what stands in the way can be removed', async () => {
  // Together, the type and the 60 seats leave no place. Only the seats are removed below, so the
  // type filter has to remain and “Meeting rooms” is still there.
  const stored = {
    resourcetypefilter: [1],
    locationfilter: [],
    seatingCapacity: 60,
  }
  const shown = await open({ [filterKey(ROOMS)]: stored })
  await expect.element(shown.getByRole('heading', { name: 'No results' })).toBeVisible()
  await shown.getByRole('button', { name: 'Remove, Seats ≥ 60' }).click()
  await expect.element(shown.getByRole('heading', { name: 'No results' })).not.toBeInTheDocument()
  await expect.element(button('Meeting rooms')).toBeVisible()
})

test('places that can’t be read say so, and come with another try', async () => {
  let isDown = true
  // `isDown` is read at each request, so the same handler fails the first load and passes the
  // second try on to the demo server.
  serve('locationfieldsettingandrestype', ({ url, headers }: AskedRequest) =>
    isDown ? 500 : demo.fetch(new Request(url, { headers })),
  )
  const shown = await open()
  const failure = shown.getByRole('alert')
  await expect.element(failure).toHaveTextContent('The places couldn’t be loaded')
  isDown = false
  await failure.getByRole('button', { name: 'Try again' }).click()
  await expect.element(shown.getByText('Conference Hall West').first()).toBeVisible()
})

/** Found by its subject, since it may stand anywhere on the day. */
async function openSummary(subject: string) {
  // With `schAS` stored, the search fields are there from the start, without a press on “Search”.
  const shown = await open({ schAS: true })
  const field = shown.getByPlaceholder('Reservations, colleagues')
  await field.click()
  await field.fill(subject)
  // Looked for within the search only, since a card in the grid is a button with the same subject
  // in its name.
  const found = shown.getByRole('search').getByRole('button', { name: new RegExp(subject) })
  await expect.element(found.first()).toBeVisible()
  // Back to the top of the day, so that the card comes into view only if choosing the result
  // scrolls to it.
  shown.element().querySelector('.lane-grid')?.scrollTo({ top: 0 })
  await found.first().click()
  const panel = shown.getByRole('complementary', { name: new RegExp(subject) })
  await expect.element(panel).toBeVisible()
  return { shown, panel }
}

test('what was searched for stands beside the grid, and is edited there', async () => {
  const { shown, panel } = await openSummary('Harbour festival')
  await panel.getByRole('button', { name: 'Edit' }).click()
  // The summary is named after the subject and the form after its number, so this can't match the
  // panel that was there before.
  const form = shown.getByRole('complementary', { name: /^Reservation \d+/ })
  const subject = form.getByLabelText('Subject')
  await subject.fill('Harbour festival, moved')

  // Escape asks before it discards changes.
  await userEvent.keyboard('{Escape}')
  const question = browser.getByRole('dialog')
  await question.getByRole('button', { name: 'Keep editing' }).click()
  await expect.element(subject).toHaveValue('Harbour festival, moved')

  // The form closes even if the reload fails.
  serve(OCCURRENCES, 500)
  await form.getByRole('button', { name: 'Save' }).click()
  await expect.element(form).not.toBeInTheDocument()
})

test('from one panel to the next, the way back still ends at the card', async () => {
  const shown = await open()
  // Queried anew at each call, because the grid may replace the element while panels open and
  // close.
  const card = () => shown.element().querySelector<HTMLElement>('.lane-event[tabindex]')
  await expect.poll(() => card()?.textContent).toBeTruthy()
  // The card is recognised by its key, as the element that gets the focus back need not be the
  // same one.
  const key = card()?.dataset.key
  card()?.focus()
  await userEvent.keyboard('{Enter}')
  await shown.getByRole('button', { name: 'Edit' }).click()
  await expect.element(shown.getByRole('button', { name: 'Save' })).toBeVisible()
  // Nothing was changed in the form, so Escape closes it without a question.
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => (document.activeElement as HTMLElement).dataset.key).toBe(key)
})

test('what was searched for comes into view, however far down the day', async () => {
  // A low window leaves less of the day visible, so that the card has to be scrolled to. The ratio
  // of 1 below asks for the whole card, not just its edge.
  await browser.viewport(1200, 500)
  const { shown } = await openSummary('Harbour festival')
  const card = shown.getByRole('button', { name: /Harbour festival/ }).first()
  await expect.element(card).toBeInViewport({ ratio: 1 })
})

test('a form beside the grid survives a reload, on the day that it is about', async () => {
  const { shown, panel } = await openSummary('Harbour festival')
  await panel.getByRole('button', { name: 'Edit' }).click()
  await shown.getByLabelText('Subject').fill('Harbour festival, moved')
  // The page stores its draft on `pagehide`, as it would before a real reload, and does so
  // synchronously, since the draft is read on the next line.
  window.dispatchEvent(new Event('pagehide'))
  // Copied before the page is unmounted and put back afterwards, so that whatever unmounting does
  // to the stored draft makes no difference.
  const kept = sessionStorage.getItem('draft') ?? ''
  isOpen.value = false
  // Vue applies changes in batches. Without this pause, `isOpen` would be true again before the
  // next render, and the page would never be unmounted.
  await nextTick()
  sessionStorage.setItem('draft', kept)
  isOpen.value = true

  await expect.element(shown.getByLabelText('Subject')).toHaveValue('Harbour festival, moved')
  // The restored text still counts as a change that can be saved.
  await expect.element(shown.getByRole('button', { name: 'Save' })).toBeEnabled()
})

test('the keyboard leads from Search to a reservation, and back to Cancel', async () => {
  const shown = await open()
  await button('Search').click()
  await expect.element(shown.getByPlaceholder('Only these locations')).toHaveFocus()
  const field = shown.getByPlaceholder('Reservations, colleagues')
  await field.click()
  // Escape has to empty the field but leave the focus in it; otherwise the rest would be typed
  // elsewhere or follow the `x`.
  await userEvent.keyboard('x{Escape}Harbour festival')
  const list = shown.getByRole('search').getByRole('button', { name: /Harbour festival/ })
  // Results arrive asynchronously, and Enter can open one only once it is there.
  await expect.element(list).toBeVisible()
  await userEvent.keyboard('{Enter}')
  await expect.element(shown.getByRole('heading', { name: /Harbour festival/ })).toHaveFocus()
  const options = shown.getByRole('complementary').getByRole('button', { name: 'Options' })
  // Beside the grid the button has to stay narrow, under 50 pixels.
  expect(options.element().clientWidth).toBeLessThan(50)

  await userEvent.keyboard('{Escape}')
  // The search has ended with the panel, so the focus can't return to the result that was chosen.
  // It goes to “Cancel”, which leads back to an empty field.
  await expect.element(button('Cancel')).toHaveFocus()
  expect(list.query()).toBeNull()
  await userEvent.keyboard('{Enter}')
  await expect.element(field).toHaveFocus()
  await expect.element(field).toHaveValue('')
})

test('a reservation just booked isn’t tentative while the day is read again', async () => {
  const shown = await open()
  await button('Next week').click({ clickCount: 5 })
  // The booking must not start before the lanes of the new day are ready.
  await expect.poll(() => shown.element().querySelector('.lane.is-ready')).toBeTruthy()
  // The arrow keys work on the grid, so it needs the focus first.
  shown.getByRole('application').element().focus()
  // Past the two halls, whose rule refuses 15 minutes.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{Enter}')
  await shown.getByLabelText('Subject').fill('Choir practice')
  const confirm = shown.getByRole('button', { name: 'Confirm reservation' })
  await expect.element(confirm).toBeEnabled()
  // Replaced only now, after the day has been loaded. The reload that follows the booking never
  // answers, so the card below can't come from it.
  serve(OCCURRENCES, () => new Promise(() => {}))
  await confirm.click()
  await expect.element(shown.getByRole('complementary')).not.toBeInTheDocument()
  const card = shown.getByRole('button', { name: /Choir practice/ }).first()
  await expect.element(card).toBeVisible()
  // A card without `.status` has no mark that it is tentative.
  expect(card.element().querySelector('.status')).toBeNull()
})

test('a form that finds its own lost booking after a reload is about that one', async () => {
  const shown = await open()
  await button('Next week').click({ clickCount: 5 })
  await expect.poll(() => shown.element().querySelector('.lane.is-ready')).toBeTruthy()
  shown.getByRole('application').element().focus()
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{Enter}')
  await shown.getByLabelText('Subject').fill('Choir practice')
  // Turned on by the save itself, so the day loads normally up to then and fails right after.
  let isDown = false
  const forward = ({ url, method, headers, body }: AskedRequest) =>
    demo.fetch(new Request(url, { method, headers, body: JSON.stringify(body) }))
  serve(OCCURRENCES, (asked: AskedRequest) => (isDown ? 500 : forward(asked)))
  // The demo server does store the booking, but the page gets an empty answer and can't read the
  // day again. It therefore can't tell that the booking succeeded, and keeps its draft.
  serve('Save6', async (asked: AskedRequest) => {
    await forward(asked)
    isDown = true
    return new Response('')
  })
  await shown.getByRole('button', { name: 'Confirm reservation' }).click()
  await browser.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  window.dispatchEvent(new Event('pagehide'))
  const kept = sessionStorage.getItem('draft') ?? ''
  isOpen.value = false
  await nextTick()
  sessionStorage.setItem('draft', kept)
  // The server has to work again before the page is mounted, since the form finds its booking in
  // the reservations loaded then.
  isDown = false
  isOpen.value = true

  await expect.element(shown.getByRole('complementary', { name: /^Reservation \d+/ })).toBeVisible()
  const cards = shown.getByRole('button', { name: /Choir practice/ })
  // The locator has no `first()`, so it fails if two cards match: the booking and its draft must
  // not stand side by side.
  await expect.element(cards).toBeVisible()
  await expect.poll(() => shown.element().querySelector('.is-draft')).toBeNull()
})

test('the newest search counts, and none once it was given up', async () => {
  // Collects the `resolve` of each search, so that the test chooses when and in which order they
  // are answered.
  const answers: ((found: unknown[]) => void)[] = []
  const shown = await open({ schAS: true })
  await expect.element(shown.getByText('Conference Hall West').first()).toBeVisible()
  serve('SearchReservations', () => new Promise((resolve) => answers.push(resolve)))
  const mine = shown.getByRole('checkbox', { name: 'My reservations' })
  await mine.click()
  await expect.poll(() => answers.length).toBe(1)
  // Gives the search up while its request is still open.
  await shown.getByRole('button', { name: 'Show less' }).click()
  // An empty result would clear the grid if it still counted.
  answers[0]?.([])
  // The places are visible already, so the late answer gets time to do harm before they are looked
  // for.
  await new Promise((resolve) => setTimeout(resolve, 100))
  await expect.element(shown.getByText('Conference Hall West').first()).toBeVisible()
})

test('“My reservations” flips at the press, and back when the search fails', async () => {
  const answers: ((found: unknown) => void)[] = []
  const shown = await open({ schAS: true })
  const hall = shown.getByText('Conference Hall West').first()
  await expect.element(hall).toBeVisible()
  serve('SearchReservations', () => new Promise((resolve) => answers.push(resolve)))
  const mine = shown.getByRole('checkbox', { name: 'My reservations' })
  await mine.click()
  await expect.element(mine).toBeChecked()
  await mine.click()
  await expect.element(mine).not.toBeChecked()
  await mine.click()
  // Three presses make two searches, because switching the filter off sends none.
  await expect.poll(() => answers.length).toBe(2)
  // The older search succeeds with nothing and the newer one fails. If the older one counted, the
  // box would stay checked or the grid would lose its places.
  answers[0]?.([])
  answers[1]?.(500)
  await expect.element(mine).not.toBeChecked()
  await expect.element(hall).toBeVisible()
})

test('changed places are read again, and a search stays', async () => {
  // Read at each request, so the places keep their old name until the test announces a change.
  let isRenamed = false
  serve('locationfieldsettingandrestype', async ({ url, headers }: AskedRequest) => {
    const answer = await demo.fetch(new Request(url, { headers }))
    const text = await answer.text()
    return new Response(isRenamed ? text.replace('Gatehouse', 'Gatehouse, new') : text)
  })
  const news: ((answer: unknown) => void)[] = []
  // Replaces the silent poll from `beforeEach` with one that the test can answer.
  serve('Pull', () => new Promise((resolve) => news.push(resolve)))
  const shown = await open({ schAS: true })
  const name = shown.getByText('Gatehouse', { exact: true })
  await expect.element(name.first()).toBeVisible()
  await shown.getByPlaceholder('Only these locations').fill('gate')
  await expect
    .element(shown.getByText('Conference Hall West', { exact: true }))
    .not.toBeInTheDocument()
  isRenamed = true
  // Answers the first poll with the news that places have changed, which makes the page read them
  // again.
  news[0]?.({ serverTime: `/Date(${Date.now()})/`, transDate: '/Date(1)/', location: true })
  // Waits for the new name to reach the store. Without this, the checks below could pass on the
  // old places, before the reload had a chance to disturb the search.
  await expect
    .poll(() =>
      useLocationInfoStore()
        .getCachedFastLocations()
        ?.some((row) => row.name === 'Gatehouse, new'),
    )
    .toBe(true)
  await expect.element(shown.getByPlaceholder('Only these locations')).toHaveValue('gate')
  await expect
    .element(shown.getByText('Conference Hall West', { exact: true }))
    .not.toBeInTheDocument()
})

test('only those may enter whom the organisation has it for', async () => {
  await signInToDemo()
  // Each load takes the next answer. With `[99]` the demo user is sent to the agenda; with the
  // empty list the same user may enter.
  serve('GetFeatureFlags', { 'FF-kq-scheduler': '[99]' }, { 'FF-kq-scheduler': '[]' })
  const flags = useFeatureFlagsStore()
  await flags.load()
  expect(enterScheduler()).toEqual({ name: 'authenticated.agenda' })
  await flags.load()
  expect(enterScheduler()).toBe(true)
})
