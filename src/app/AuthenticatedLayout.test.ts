/*
 * Renders the signed-in layout around stub pages and checks its navigation on phones, tablets and
 * laptops: which entries it has, how menus open and close, and how history and focus behave. One
 * helper sets the size, serves the demo data with the wanted flags, signs in and finishes the
 * start-up loads before a test goes on. It also keeps the router, so that tests can navigate
 * without pressing anything. Booking tests read the outcome from the booking store.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent, type Locator } from 'vitest/browser'
import { defineComponent, h, Suspense } from 'vue'
import { RouterView, useRouter, type Router } from 'vue-router'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useGuiStore } from '@/ui/guiStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { featureFlags } from '../../demo/settings/featureFlags'
import AuthenticatedLayout from './AuthenticatedLayout.vue'
import { useAppMobileStore } from './start-up/appMobileStore'
import { handlePostLogin, loadRest, loads } from './start-up/signedInServices'

const phone = 390
const tablet = 700
const laptop = 1280

/**
 * Each name becomes the path, the end of the route name and the heading of a stub page. Only the
 * agenda has an empty path, so it is the page at `/`.
 */
const names = ['agenda', 'week-view', 'live-view', 'scheduler', 'scan', 'settings', 'admin', 'book']
const routes = [
  {
    path: '/',
    component: AuthenticatedLayout,
    meta: { signedIn: true },
    children: names.map((name) => ({
      path: name === 'agenda' ? '' : name,
      name: `authenticated.${name}`,
      component: { render: () => h('main', h('h1', name)) },
    })),
  },
  { path: '/auth', component: { render: () => h('h1', 'sign-in') } },
  {
    path: '/chat/:chat_id',
    name: 'authenticated.agenda.chat.chat',
    component: { render: () => null },
  },
]

/**
 * Set during setup, because useRouter works only inside a component. It holds the router of the
 * latest rendering.
 */
let router: Router

/** Renders the layout, signed in and with the start-up loads done. */
async function showPages(width: number, { flags = {}, login = 'employee' } = {}) {
  // The width is given twice: here to the browser for the styles, and further down to the GUI
  // store for decisions made in code. Both have to agree.
  await page.viewport(width, 800)
  await serveDemo()
  // Comes after the demo data to take the place of its flags. The test's own flags are spread last
  // and win over those of the demo.
  serve('GetFeatureFlags', { ...featureFlags, ...flags })
  const SignedIn = defineComponent({
    async setup() {
      router = useRouter()
      useGuiStore().updateContainer(width, 800)
      // The loads need the signed-in user, so they wait for the sign-in and for what follows it.
      // The remaining ones run together.
      await signInToDemo(login)
      await handlePostLogin()
      await Promise.all([loadRest(), ...Object.values(loads).map((load) => load())])
      return () => [h('div', { class: '@container' }, h(RouterView)), h(ModalRoot)]
    },
  })
  const shown = await show(
    { render: () => h(Suspense, null, { default: () => h(SignedIn) }) },
    {},
    {},
    routes,
  )
  // The heading appears only when the suspended setup is done, so tests can read the navigation at
  // once afterwards.
  await expect.element(page.getByRole('heading', { name: 'agenda' })).toBeVisible()
  return shown
}

/**
 * Lists what a screen reader would call each link and button, in document order. An aria-label
 * wins; otherwise the texts are joined.
 */
function entries(navigation: Locator) {
  return navigation
    .getByRole('link')
    .or(navigation.getByRole('button'))
    .elements()
    .map((element) => {
      // Children hidden from screen readers, such as decoration, are left out, while bare text
      // nodes count.
      const spoken = [...element.childNodes].filter(
        (node) => node instanceof Text || (node instanceof Element && !node.ariaHidden),
      )
      return (
        element.ariaLabel ??
        spoken
          .map((node) => node.textContent)
          .join('')
          .trim()
      )
    })
}

/**
 * Laid over the demo's flags, which show all of these entries in other tests.
 */
const off = {
  'FF-week-view': '',
  'FF-live-view': '',
  'FF-kq-scheduler': '[99]',
  'FF-kq-admin': '',
  'FF-legacy-links': '[]',
}

test('on phones the tab bar leads on, with the new reservation in its middle', async () => {
  const shown = await showPages(phone)
  const bar = page.getByRole('navigation')
  // The order matters: three entries stand before the new reservation and three after it.
  expect(entries(bar)).toEqual([
    'Agenda',
    'Week view',
    'Live view',
    'New reservation',
    'Scan',
    'Settings',
    'Account',
  ])
  await expectAccessible(shown)

  const liveView = bar.getByRole('link', { name: 'Live view' })
  await liveView.click()
  await expect.element(page.getByRole('heading', { name: 'live-view' })).toBeVisible()
  await expect.element(liveView).toHaveAttribute('aria-current', 'page')
  const agenda = bar.getByRole('link', { name: 'Agenda' })
  // The mark of the current page has to move along, not just be added to the new entry.
  await expect.element(agenda).not.toHaveAttribute('aria-current')
})

test('with large text the tab bar keeps four whole labels, and the other pages in a menu', async () => {
  document.documentElement.style.fontSize = '200%'
  // The root element outlives the test, so its style is removed even when an expectation fails.
  onTestFinished(() => document.documentElement.removeAttribute('style'))
  await showPages(phone)
  const bar = page.getByRole('navigation')
  // The visible label of the week view is just "Week", as the next loop shows, while its spoken
  // name stays whole.
  expect(entries(bar)).toEqual(['Agenda', 'Week view', 'New reservation', 'Scan', 'More'])
  for (const text of ['Agenda', 'Week', 'Scan', 'More']) {
    const label = bar.getByText(text, { exact: true }).element()
    // Makes sure that the labels really grow with the text size and aren't made to fit by staying
    // small.
    expect(parseFloat(getComputedStyle(label).fontSize)).toBeGreaterThan(20)
    // Text wider than its box would be cut off, and then scrollWidth exceeds clientWidth.
    expect(label.scrollWidth, text).toBeLessThanOrEqual(label.clientWidth)
  }

  await bar.getByRole('button', { name: 'More' }).click()
  const menu = page.getByRole('dialog', { name: 'More' })
  await menu.getByRole('link', { name: 'Live view' }).click()
  await expect.element(page.getByRole('heading', { name: 'live-view' })).toBeVisible()
  await expect.element(menu).not.toBeInTheDocument()
  // The live view has no entry of its own in the bar now, so the button that holds it is marked as
  // current.
  await expect
    .element(bar.getByRole('button', { name: 'More' }))
    .toHaveAttribute('aria-current', 'page')
})

test('without the live view the tab bar is shorter; a week view that is off can’t be pressed', async () => {
  await showPages(phone, { flags: off })
  const bar = page.getByRole('navigation')
  expect(entries(bar)).toEqual(['Agenda', 'Week view', 'New reservation', 'Scan', 'Settings'])
  // Looked up as a button, since the entry remains in its place but leads nowhere.
  await expect.element(bar.getByRole('button', { name: 'Week view' })).toBeDisabled()
})

test('a booking begun in the tab bar has a time and keeps its people', async () => {
  await showPages(phone)
  const booking = useNewReservationStore()
  // Set before the menu opens, so the test can tell whether opening it or choosing a form wipes
  // the context.
  booking.updateBookingFormContext({ near: [7] })
  await page.getByRole('button', { name: 'New reservation' }).click()
  await expect.element(page.getByRole('dialog', { name: 'New reservation' })).toBeVisible()
  // The time slot is there as soon as the menu is open, before a form has been chosen.
  expect(booking.bookingFormContext.timeSlot).not.toBeNull()

  await page.getByRole('button', { name: 'Meeting rooms' }).click()
  await expect.element(page.getByRole('heading', { name: 'book', exact: true })).toBeVisible()
  expect(page.getByRole('dialog').elements()).toEqual([])
  // 2 is the id of the form for meeting rooms in the demo data.
  expect(booking.bookingFormContext).toMatchObject({ bookingFormId: 2, near: [7] })
})

test('a booking begun in the sidebar starts afresh', async () => {
  const shown = await showPages(laptop)
  const booking = useNewReservationStore()
  booking.updateBookingFormContext({ near: [7] })
  await page.getByRole('button', { name: 'New reservation' }).click()
  const menu = page.getByRole('dialog', { name: 'New reservation' })
  // Waits for this entry so that the accessibility check sees the menu with its contents.
  await expect.element(menu.getByText('Digital assistant')).toBeVisible()
  await expectAccessible(shown)

  await menu.getByRole('button', { name: 'Meeting rooms' }).click()
  await expect.element(page.getByRole('heading', { name: 'book', exact: true })).toBeVisible()
  await expect.element(menu).not.toBeInTheDocument()
  // In contrast to the tab bar, the person set above is gone.
  expect(booking.bookingFormContext).toMatchObject({ near: [], forceNewBookingForm: true })
})

test('the browser’s way back leaves an open menu too', async () => {
  await showPages(laptop)
  for (const name of ['New reservation', 'More', 'User settings']) {
    // Starts from another page each time, so that going to `/` is a real navigation that the open
    // menu has to notice.
    await router.push('/scan')
    await page.getByRole('button', { name, exact: true }).click()
    await expect.element(page.getByRole('dialog')).toBeVisible()
    await router.push('/')
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  }
})

test('the keyboard skips what stands around a page, and follows to the next one', async () => {
  await showPages(laptop)
  const heading = page.getByRole('heading')
  // The first stop of the Tab key is the link that skips the navigation, and Enter on it moves the
  // focus to the page's heading.
  await userEvent.tab()
  await userEvent.keyboard('{Enter}')
  await expect.element(heading).toHaveFocus()
  // The focused heading is removed with its page, as a clicked link on that page would be.
  await router.push({ name: 'authenticated.book' })
  // The locator fits the headings of both pages, so the text is awaited first. Otherwise the focus
  // check could still meet the old heading.
  await expect.element(heading).toHaveTextContent('book')
  await expect.element(heading).toHaveFocus()
})

test('the way back closes what is open before it leaves the page', async () => {
  await showPages(laptop)
  await page.getByRole('link', { name: 'Week view' }).click()
  await expect.element(page.getByRole('heading', { name: 'week-view' })).toBeVisible()
  await page.getByRole('button', { name: 'More' }).click()
  const menu = page.getByRole('dialog', { name: 'More' })
  await expect.element(menu).toBeVisible()

  // The first step back is used up by the menu, and the page stays. Only the second one returns to
  // the agenda.
  router.back()
  await expect.element(menu).not.toBeInTheDocument()
  await expect.element(page.getByRole('heading', { name: 'week-view' })).toBeVisible()
  router.back()
  await expect.element(page.getByRole('heading', { name: 'agenda' })).toBeVisible()
})

test('the way back leads past the sign-in page', async () => {
  await showPages(laptop)
  // Each step is awaited, so each page gets its own history entry, with the sign-in page between
  // the other two.
  for (const path of ['/scan', '/auth', '/week-view']) await router.push(path)
  const heading = page.getByRole('heading')
  await expect.element(heading).toHaveTextContent('week-view')
  // The heading reads the same before and after this step back, so it can't show when the step is
  // over. The hook does, and without it the second step could come too early.
  const replaced = new Promise((resolve) => router.afterEach(resolve))
  router.back()
  await replaced
  await expect.element(heading).toHaveTextContent('week-view')
  // The sign-in page no longer stands in between, so one more step reaches the scan page.
  router.back()
  await expect.element(heading).toHaveTextContent('scan')
})

test('the sidebar opens up, except on tablets', async () => {
  await showPages(laptop)
  const rail = page.getByRole('navigation')
  await page.getByRole('button', { name: 'Expand the menu' }).click()
  await expect.element(rail.getByText('Week view')).toBeVisible()
  // Only the store learns of the narrower size. The sidebar must drop its wide form, although it
  // was opened by hand, and the button for it must go too.
  useGuiStore().updateContainer(tablet, 800)
  await expect.element(rail.getByText('Week', { exact: true })).toBeVisible()
  expect(page.getByRole('button', { name: /the menu/ }).elements()).toEqual([])
})

// The same administrator appears twice: the role alone isn't enough, as the entry also depends on
// its flag.
test.each([
  ['employee', {}, ['Scan', 'Settings']],
  ['admin', {}, ['Scan', 'Settings', 'Administration']],
  ['admin', off, ['Scan', 'Settings']],
])('what is under More for %s', async (login, flags, expected) => {
  await showPages(laptop, { login, flags })
  await page.getByRole('button', { name: 'More' }).click()
  expect(entries(page.getByRole('dialog', { name: 'More' }))).toEqual(expected)
})

test('choosing another language saves it and starts anew', async () => {
  await showPages(laptop)
  const saves = serve('setuserlanguage', '')
  const settings = serve('SaveSettings', '')
  // The spy only counts calls and still lets the real function run.
  const starts = vi.spyOn(useAppMobileStore(), 'reInitializeApp')
  const menu = page.getByRole('button', { name: 'Language: English' })
  await menu.click()
  // An exact name is needed, as the menu's own button also contains the word "English".
  await page.getByRole('button', { name: 'English', exact: true }).click()
  // Choosing the language already in use must not send anything.
  expect(saves).toEqual([])
  await menu.click()
  await page.getByRole('button', { name: 'Deutsch' }).click()
  // Once the restart has been called, both saves must have been sent, so their bodies can be read
  // without further waiting.
  await expect.poll(() => starts.mock.calls.length).toBe(1)
  expect(saves[0].body).toMatchObject({ language: 'de' })
  expect(settings[0].body).toMatchObject({ language: 'de' })
})

test.each([
  ['the groups that may', {}, '', ['Reports', 'Classic site']],
  ['nobody else', { 'FF-legacy-links': '[99]' }, '', []],
  ['who has come from there', { 'FF-legacy-links': '' }, '1', ['Classic site']],
])('the classic site is offered to %s', async (_, flags, webth, expected) => {
  // Stored before rendering, so that the layout finds it at its start. The empty value also
  // replaces what an earlier test may have left.
  localStorage.setItem('webth', webth)
  await showPages(laptop, { flags })
  const header = page.getByRole('banner')
  // The header has other entries too, so only those about the classic site and its reports are
  // compared.
  expect(entries(header).filter((name) => /Reports|Classic/.test(name ?? ''))).toEqual(expected)
})

test('the account menu says who one is, and has the help centre for administrators only', async () => {
  await showPages(laptop, { login: 'admin' })
  const button = page.getByRole('button', { name: 'User settings' })
  await button.click()
  const menu = page.getByRole('dialog', { name: 'Account' })
  await expect.element(menu.getByText('rosa.nystrom@norvale.example')).toBeVisible()
  expect(entries(menu)).toEqual(['Close', 'User settings', 'Help centre', 'Sign out'])
  await userEvent.keyboard('{Escape}')
  await expect.element(menu).not.toBeInTheDocument()
  // Closing with Escape returns the focus to the button that opened the menu, so keyboard users
  // keep their place.
  await expect.element(button).toHaveFocus()
})
