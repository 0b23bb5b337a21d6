/*
 * Drives the whole live view in a browser, signed in to the demo, with the answers of single
 * endpoints replaced for each case. `beforeEach` sets up the demo server first; a test then
 * registers its own answers before `showPage`, because sign-in and the first loads run while the
 * page mounts. Where `serve` gets several answers, they are used in turn, so their order has to
 * follow the loads that the test sets off.
 */
import { beforeEach, expect, test } from 'vitest'
import { page as browser } from 'vitest/browser'
import { defineComponent, h, Suspense } from 'vue'
import { ATTENDEE_RESPONSE_TYPE, ATTENDEE_TYPE } from '@/core/codes'
import { getFastLocations, getLocationsGroupsList } from '@/core/endpoints/places'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useGuiStore } from '@/ui/guiStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import LiveViewPage from './LiveViewPage.vue'

const OWN_DAY = 'loadreservationoccurrences'

/**
 * Set only once the places have loaded in `SignedInPage`, so answers that need it are passed to
 * `serve` as functions, which run on request.
 */
let idOf: (name: string) => number

/** The page after sign-in and the start-up loads, on a wide screen. */
const SignedInPage = defineComponent({
  async setup() {
    useGuiStore().isMobile = false
    await signInToDemo()
    await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
    const places = await getFastLocations()
    // An unknown name gives 0, which `placeOfNow` skips as no place.
    idOf = (name) => places.find((place) => place.name === name)?.id ?? 0
    return () => [h(LiveViewPage, { style: { height: '700px' } }), h(ModalRoot)]
  },
})
/**
 * `SignedInPage` has an async `setup`, which Vue renders only inside a `Suspense`.
 */
const showPage = () => show({ render: () => h(Suspense, null, { default: () => h(SignedInPage) }) })

/** A reservation that has just begun, at a place of the demo organisation. */
function meeting(id: string, place: string, change = {}, response = {}) {
  // One minute ago is within the five minutes for which `placeOfNow` still treats a reservation as
  // the next one, so the page opens at its place.
  const startdate = new Date(Date.now() - 60_000).toISOString()
  const enddate = new Date(Date.now() + 60_000).toISOString()
  const attendees = [{ userid: 1, attendeetype: ATTENDEE_TYPE.HOST, ...response }]
  const locations = [idOf(place)]
  const times = { startdate, enddate, occurrencedate: startdate }
  // `change` comes last, so it can replace the place as well as add a flag such as `terminated`.
  return { id, subject: id, ...times, attendees, locations, ...change }
}

const picture =
  '<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200"><path fill="white" d="M0 0h300v200H0z"/></svg>'

/** A plan with an inline picture, since the demo server's pictures can't be loaded here. */
const planWith = (locationid?: number) => ({
  items: [{ locationid, xcenter: 100, ycenter: 100 }],
  fields: [
    { fieldname: 'floorplanRawFile', value: `data:image/svg+xml,${encodeURIComponent(picture)}` },
  ],
})

beforeEach(async () => {
  await browser.viewport(1200, 800)
  await serveDemo()
  serve('LoadByFloorplanId', () => planWith(idOf('4.112')))
})

test('opens where the person is, leads to their other places, and tells of new ones', async () => {
  const declined = {
    attendeetype: ATTENDEE_TYPE.REQUIRED,
    newestresponsetype: ATTENDEE_RESPONSE_TYPE.DECLINED,
  }
  // The first answer is for the opening, the second for the press of Refresh, when the parking bay
  // is new.
  const own = serve(
    OWN_DAY,
    () => [
      meeting('Not for me', 'Lighthouse', {}, declined),
      meeting('Given back', '4.101', { terminated: true }),
      meeting('Desk', '4.112'),
    ],
    () => [meeting('Desk', '4.112'), meeting('Parking', 'Bay 018')],
  )
  const page = await showPage()
  const details = page.getByRole('complementary')
  await expect.element(page.getByRole('region', { name: 'Floor plan of Floor 4' })).toBeVisible()
  await expect.element(details.getByRole('heading', { name: '4.112' })).toBeVisible()
  await expectAccessible(page)
  // Of the three reservations only the desk counts: the user declined the first, and the second is
  // terminated.
  await expect.element(page.getByRole('button', { name: /^My day 1$/ })).toBeVisible()
  // The user's day is requested only once when the page opens.
  expect(own.filter(({ body }) => Object(body).showonlymyreservations)).toHaveLength(1)

  await page.getByRole('button', { name: /^Refresh/ }).click()
  // The desk was in the first answer too, so only the parking bay is announced.
  await expect.poll(() => useToastStore().toastsList.length).toBe(1)
  await page.getByRole('button', { name: /^My day/ }).click()
  await page.getByRole('button', { name: 'Show Bay 018 on the map' }).click()
  // The bay isn't on any floor plan, so the world map opens.
  await expect.element(page.getByRole('button', { name: /^Harbour House/ })).toBeVisible()
  await expect.element(details.getByRole('heading', { name: 'Bay 018' })).toBeVisible()

  // Entering a building sends a choice without a place, which clears the selected bay, so its
  // details close.
  await page.getByRole('button', { name: /^Harbour House/ }).click()
  const plan = page.getByRole('region', { name: 'Floor plan of Harbour House' })
  await expect.element(plan).toBeVisible()
  await expect.element(details).not.toBeInTheDocument()
})

test('a failure says what is missing, and what is there stays', async () => {
  serve('LoadGroupsList', 503, [])
  // Each preparation reads the user's day once, so the two empty answers cover the failed opening
  // and the retry, and the 503 is left for the refreshes.
  serve(OWN_DAY, [], [], 503)
  serve('getuserstatus', [])
  const page = await showPage()
  const alert = page.getByRole('dialog')
  await expect.element(alert.getByText('The live view couldn’t be opened')).toBeVisible()
  await alert.getByRole('button', { name: 'Try again' }).click()
  // With no reservation, status or group to choose a floor by, the view falls back to the world
  // map.
  await expect.element(page.getByRole('region', { name: 'View map' })).toBeVisible()
  await expect.element(alert).not.toBeInTheDocument()

  await page.getByRole('button', { name: /^Refresh/ }).click()
  await expect.element(alert.getByText('The live view couldn’t be refreshed')).toBeVisible()
  await alert.getByRole('button', { name: 'Ignore' }).click()
  await expect.element(alert).not.toBeInTheDocument()
  // A failed refresh doesn't change the state of the machine, so the map stays on screen.
  await expect.element(page.getByRole('region', { name: 'View map' })).toBeVisible()

  // A manual refresh reports the failure again, even after Ignore.
  await page.getByRole('button', { name: /^Refresh/ }).click()
  await expect.element(alert.getByText('The live view couldn’t be refreshed')).toBeVisible()
})

test('on a phone, the card of a full zone doesn’t call it free', async () => {
  let zone: number | undefined
  serve(OWN_DAY, async () => {
    const groups = await getLocationsGroupsList()
    zone = groups.find(({ name }) => name === 'Quiet zone')?.id
    return [meeting('Anywhere there', '4.112', { locations: [zone] })]
  })
  // The floor is requested only after the preparation has awaited the user's day, so `zone` is set
  // by then.
  serve('LoadByFloorplanId', () => planWith(zone))
  serve('floorplanladderavailability', [])
  const page = await showPage()
  await expect.element(page.getByRole('heading', { name: 'Quiet zone' })).toBeVisible()
  // Switched only now, because on a phone the preparation selects no place, and there would be no
  // card to check.
  useGuiStore().isMobile = true
  await expect.element(page.getByRole('article').getByText('Unavailable')).toBeVisible()
})
