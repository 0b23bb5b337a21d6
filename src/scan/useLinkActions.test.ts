/*
 * Follows codes and links through `useLinkActions` against the demo server, and checks what they
 * show, send and leave behind. Each test starts with a fresh demo server and a signed-in user,
 * then replaces single endpoints with `serve`, whose returned list collects the requests. Most of
 * the tests read the state directly; the last one renders the panels, because it is about what
 * opens on screen.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { effectScope, h, shallowRef } from 'vue'
import { provideHost } from '@/core/host'
import { serve, serveDemo, show } from '@/core/testing'
import { LOCATION_INFO_SLIDE_UP } from '@/location-profiles/profilePanels'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useReservationPanelsStore } from '@/reservation-actions/reservationPanelsStore'
import { useAgendaStore } from '@/reservations/day/agendaStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import { bookPlaces } from './bookPlaces'
import LinkActionPanels from './LinkActionPanels.vue'
import { useLinkActions, type LinkActions } from './useLinkActions'

beforeEach(async () => {
  await serveDemo()
  await signIn()
})

async function signIn() {
  await signInToDemo()
  provideHost({ settings: useSettingsStore })
  await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
}

/**
 * `useLinkActions` registers a clean-up with `onScopeDispose`, so it needs a scope outside a
 * component. The scope is never stopped here, since stopping it would make `follow` drop its
 * result.
 */
function start(source: 'scanned' | 'opened') {
  const links = effectScope().run(() => useLinkActions(source))
  if (!links) throw new Error('The scope has ended')
  return links
}

async function todaysReservation() {
  await useAgendaStore().loadReservationOccurrences()
  const found = useAgendaStore()
    .getAllReservations()
    .find(({ subject }) => subject.startsWith('Service design'))
  if (!found) throw new Error('The meeting that always runs is missing')
  return found
}

/**
 * An unknown name gives 0, which `findPlaces` filters out, so the test would then fail with a
 * refusal instead of opening another place.
 */
async function findPlace(name: string) {
  const places = await useLocationInfoStore().loadFastLocations()
  return places.find((place) => place.name === name)?.id ?? 0
}

/**
 * The action code in a link, and the part of the endpoint's path by which a request for that
 * action would be noticed.
 */
const changes = {
  RC: 'CheckIn2',
  RA: 'Approve',
  RE: 'EndNow',
  EN: 'enrol',
  CA: 'ConfirmAttendance',
}

test.each(Object.entries(changes))(
  'a link with %s changes nothing by itself, also behind the code of a place',
  async (code, path) => {
    const { id } = await todaysReservation()
    const asked = serve(path, {})
    const links = start('opened')
    await links.follow(`fennoro://demo/${code}/${id}`)
    // `RE` puts its reservation into `ending` for the dialog; the other codes open the summary
    // panel, which keeps it in the panels store.
    const shown = links.ending.value ?? useReservationPanelsStore().reservation
    expect(shown?.id).toBe(id)

    // The server answers the place's code with the same link. It is then followed as an answer,
    // but `source` is still `opened`, so it may only offer the action.
    serve('LocationsWS.svc/QrCodeScanned', `fennoro://demo/${code}/${id}`)
    await links.follow('fennoro://demo/L/1')
    expect(asked).toHaveLength(0)
  },
)

test('codes of other organisations are told apart, unless the server itself names them so', async () => {
  const { id } = await todaysReservation()
  const links = start('scanned')
  await links.follow(`fennoro://elsewhere/R/${id}`)
  expect(links.reservation.value).toBeUndefined()
  expect(useToastStore().toastsList).toHaveLength(1)

  // The same foreign token is accepted now, because the link comes from the server's answer and
  // not from the code itself.
  serve('LocationsWS.svc/QrCodeScanned', `fennoro://elsewhere/CR/${await findPlace('Beacon')}`)
  await links.follow('fennoro://demo/L/1')
  expect(links.places.value).toEqual([await findPlace('Beacon')])
})

test('nothing of a link stays in the way of the next one', async () => {
  const { id } = await todaysReservation()
  const links = start('opened')
  await links.follow(`fennoro://demo/RE/${id}`)
  // This one fails after the first has filled `ending`, so both a dialog and a toast are left for
  // the third link to clear: `follow` dismisses the toast, and `showReservation` empties `ending`.
  await links.follow('fennoro://demo/R/0')
  expect(useToastStore().toastsList).toHaveLength(1)

  await links.follow(`fennoro://demo/R/${id}`)
  expect(useToastStore().toastsList).toEqual([])
  expect(links.ending.value).toBeUndefined()
})

test('a scanned reservation that is deleted doesn’t stay at hand', async () => {
  const { id } = await todaysReservation()
  const links = start('scanned')
  await links.follow(`fennoro://demo/R/${id}`)
  expect(links.reservation.value?.id).toBe(id)
  // The refresh finds no reservation any more, so `refresh` forgets the one that was scanned.
  serve('loadreservationoccurrence', 404)
  await useReservationPanelsStore().refreshPage()
  expect(links.reservation.value).toBeUndefined()
})

test('a booking that was left while its place was looked up spoils no other one', async () => {
  const booking = useNewReservationStore()
  booking.updateBookingFormContext({ locations: [7] })
  // The callback says that the booking is no longer wanted, so place 7 of the other booking must
  // stay.
  await bookPlaces([await findPlace('Beacon')], () => false)
  expect(booking.bookingFormContext.locations).toEqual([7])
})

test('a room panel finds its place by three scans, whatever fails on the way', async () => {
  const links = start('scanned')
  const { hint } = links.registration
  const [first, last] = ['fennoro://PR/panel/nonce', 'fennoro://PC/panel/nonce/a%2Fb']
  // Both endpoints fail on the first request and succeed on the second, so each step has to be
  // scanned again once.
  const registered = serve('panel/register', 503, {})
  const confirmed = serve('panel/confirmregistration', 503, {})

  expect(await links.follow(first)).toBe(false)
  // A failed start ends the registration, so that the same code isn't mistaken for one already in
  // progress.
  expect(hint.value).toBeUndefined()
  await links.follow(first)
  await links.follow(first)
  // Three scans make two requests: the first fails, the second registers the panel, and the third
  // returns early because that panel is already current.
  expect(registered).toHaveLength(2)

  // The panel shows its confirmation code at once, so it may be scanned before the place's.
  await links.follow(last)
  // Without a place, `confirm` counts the code as handled but sends nothing and doesn't mark it as
  // finished, so it works later.
  expect(confirmed).toHaveLength(0)
  const place = await findPlace('Beacon')
  await links.follow(`fennoro://demo/L/${place}`)
  expect(await links.follow(last)).toBe(false)
  // Unlike a failed start, a failed confirmation keeps the panel and its place, and only the last
  // code is needed again.
  expect(hint.value).toBeDefined()
  expect(await links.follow(last)).toBe(true)
  expect(hint.value).toBeUndefined()
  await links.follow(last)
  // The repeated code matches `finished`, so it causes neither a third request nor a refusal.
  expect(confirmed).toHaveLength(2)
  // The code's `a%2Fb` has to arrive decoded, as `a/b`.
  expect(confirmed[1]?.body).toMatchObject({ hmac: 'a/b', locations: [place], deviceid: 'panel' })
  const [asked, proven] = [registered, confirmed].map((requests) => Object(requests[1]?.body))
  // The server can link both scans only if the nonce outlives the failed attempts.
  expect(proven.phonenonce).toBe(asked.phonenonce)
})

test('the place of a link that was closed doesn’t come back with those that a page opens', async () => {
  const links = shallowRef<LinkActions>()
  await show({
    setup() {
      links.value = useLinkActions('opened')
      return () => links.value && [h(LinkActionPanels, { links: links.value }), h(ModalRoot)]
    },
  })
  await signIn()
  await links.value?.follow(`fennoro://demo/CR/${await findPlace('Beacon')}`)
  const panel = page.getByRole('dialog', { name: 'Beacon' })
  await expect.element(panel).toBeVisible()
  // Closing the panel clears `placesPanel` but leaves Beacon in `places`, so only `placesPanel`
  // can tell that the next panel isn't the link's own.
  useSlideUpNavigatorStore().popAll()
  await expect.element(panel).not.toBeInTheDocument()

  useSlideUpNavigatorStore().push(LOCATION_INFO_SLIDE_UP)
  // The panel is absent at first in either case, so the check needs to wait until a wrong one
  // would have appeared.
  await new Promise((resolve) => setTimeout(resolve, 300))
  await expect.element(panel).not.toBeInTheDocument()
})
