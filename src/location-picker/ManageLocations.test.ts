/*
 * Runs the two panels for choosing a reservation's places, one that adds and removes them and one
 * that swaps a single place, against served answers in a browser. `open` serves the data, signs
 * in, fills the stores and only then renders the panel. The tests click through it and check what
 * it hands to `onConfirm`, or which search request it sent.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, ref, type Component } from 'vue'
import { RULE_TYPES } from '@/core/codes'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import type { LocationSearchRequest } from '@/core/records/places/locationSearch'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { filterKey, useUserProfileStore } from '@/profile/userProfileStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { RESOURCE } from '../../demo/places/placeFields'
import ManageLocations from './ManageLocations.vue'
import SwapLocation from './SwapLocation.vue'

/**
 * 22:00 local time on the next day, so the reservation lies ahead at whatever hour the tests run.
 */
const tomorrow = new Date(new Date().setHours(22, 0, 0, 0) + 86_400_000)
/**
 * The first four ids follow from the order of the names served in `open` (index + 1). `FLOOR` is
 * the parent that all four name in `pids`.
 */
const [ANCHOR, BRIDGE, CANAL, DOCK, FLOOR] = [1, 2, 3, 4, 5]

/**
 * A desk and three rooms, of which the reservation has the first two; more than two at once are
 * refused.
 */
async function open(
  panel: Component,
  props: object = {},
  bookingFormId: number | null = null,
  prepare = () => {},
) {
  await serveDemo()
  // Only index 0, Anchor, is a desk; the others are meeting rooms. Dock's name contains markup, so
  // a test can tell whether names are shown as plain text.
  serve(
    'GetLocations',
    ['Anchor', 'Bridge', 'Canal', '<i>Dock</i>'].map((name, index) => ({
      id: index + 1,
      name,
      pids: [FLOOR],
      resourcetypes: [index ? RESOURCE.meetingRoom : RESOURCE.desk],
    })),
  )
  const searches = serve('QueryLocationInfo', {
    locations: [ANCHOR, BRIDGE, CANAL, DOCK].map((locationid) => ({ locationid })),
    searchid: 'a',
    totallocationcount: 4,
    calculatedfilters: [],
  })
  serve('GetReservationTimesByLocationIds', [])
  // The rule is source text that is run on each attempted change. With three places it passes a
  // message to `exec`, which refuses the change; with two it passes undefined.
  const code = "exec(reservation.locations().length > 2 ? 'Two at most' : undefined)"
  serve('GetEnabledRules', [{ id: 1, name: 'Two', ruletype: RULE_TYPES.INLINE, code }])
  const reservation = new ReservationOccurrence({
    id: '5',
    startdate: tomorrow,
    enddate: new Date(tomorrow.getTime() + 3_600_000),
    locations: [ANCHOR, BRIDGE],
  })
  const on = { onConfirm: vi.fn(), onClose: vi.fn() }
  // The host renders nothing until this is true, so the panel first mounts with the user, settings
  // and places already in the stores.
  const isReady = ref(false)
  const host = defineComponent({
    render: () => isReady.value && [h(ModalRoot), h(panel, { reservation, ...on, ...props })],
  })
  await show(host)
  await signInToDemo()
  await Promise.all([useSettingsStore().initSettings(), useUserStore().loadUsers()])
  await useLocationInfoStore().loadById(ANCHOR)
  useNewReservationStore().updateBookingFormContext({ bookingFormId })
  // Runs after sign-in and before the panel exists, so whatever it stores is there when the panel
  // first reads it.
  prepare()
  isReady.value = true
  // Canal isn't among the reservation's own places, so its card shows that the offered places have
  // arrived.
  await expect.element(page.getByRole('heading', { name: 'Canal' })).toBeVisible()
  return { reservation, searches, ...on }
}

/**
 * The pattern leaves out the beginning of the label, so it matches both "Select location" and
 * "Deselect location" and the same locator works in either state.
 */
const mark = (name: string) =>
  page
    .getByRole('listitem')
    .filter({ has: page.getByRole('heading', { name }) })
    .getByRole('button', { name: /elect location/ })

test('places come and go as the rules allow, and the reservation hears of it with Done', async () => {
  const { reservation, onConfirm, onClose } = await open(ManageLocations)
  await expectAccessible(page.getByRole('dialog'))
  await expect.element(mark('Anchor')).toHaveAttribute('aria-pressed', 'true')

  // Anchor, Bridge and Canal would make three, so the rule refuses. Once its message is dismissed,
  // Canal must be unmarked again.
  await mark('Canal').click()
  await expect.element(page.getByText('Two at most')).toBeVisible()
  await page
    .getByRole('dialog', { name: /Two at most/ })
    .getByRole('button')
    .last()
    .click()
  await expect.element(mark('Canal')).toHaveAttribute('aria-pressed', 'false')

  await mark('Anchor').click()
  await expect.element(mark('Anchor')).toHaveAttribute('aria-pressed', 'false')
  // Anchor's removal isn't handed over yet, so closing asks first; Cancel returns to the panel and
  // `onClose` must not have run.
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(onClose).not.toHaveBeenCalled()

  // With Anchor gone, Canal is the second place, so the rule that refused it before now lets it
  // pass.
  await mark('Canal').click()
  await expect.element(mark('Canal')).toHaveAttribute('aria-pressed', 'true')
  await page.getByRole('button', { name: 'Done' }).click()
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith([BRIDGE, CANAL])
  // The panel only reports the new places; the reservation it was given keeps its old ones.
  expect(reservation.locations).toEqual([ANCHOR, BRIDGE])
})

test('another place takes the place of one, once somebody has confirmed it', async () => {
  const { onConfirm } = await open(SwapLocation, { conflictedLocation: ANCHOR })
  // Bridge already belongs to the reservation, so it can't be offered in place of Anchor.
  await expect.element(page.getByRole('heading', { name: 'Bridge' })).not.toBeInTheDocument()
  await page.getByRole('button', { name: '<i>Dock</i>', exact: true }).click()
  // The tags must appear as typed. If the name were inserted as HTML, this text would not be
  // found.
  await expect.element(page.getByText('Replace Anchor with <i>Dock</i>?')).toBeVisible()
  await page.getByRole('button', { name: 'Confirm' }).click()
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(DOCK)
})

/**
 * Booking form ids, as sent in a search's `formid`.
 */
const [DESKS, MEETING_ROOMS] = [1, 2]
const another = { startdate: tomorrow, enddate: tomorrow }

// The kind of place involved outweighs the form that the booking began with: Bridge is a room and
// gives form 2, while Anchor is a desk and gives form 1 although form 2 was begun. Only a
// reservation without places falls back to the begun form.
test.each([
  {
    what: 'in place of a room',
    panel: SwapLocation,
    conflictedLocation: BRIDGE,
    formid: MEETING_ROOMS,
  },
  {
    what: 'beside a desk, though the booking began with rooms',
    panel: ManageLocations,
    reservation: new ReservationOccurrence({ ...another, locations: [ANCHOR] }),
    begunWith: MEETING_ROOMS,
    formid: DESKS,
  },
  {
    what: 'for a booking that has none yet',
    panel: ManageLocations,
    reservation: new ReservationOccurrence(another),
    begunWith: MEETING_ROOMS,
    formid: MEETING_ROOMS,
  },
])('a place $what is searched by its booking form', async (given) => {
  // `what` only names the case. The rest become the panel's props, where a `reservation` replaces
  // the default one from `open`.
  const { panel, begunWith, formid, what: _, ...props } = given
  const { searches } = await open(panel, props, begunWith)
  expect(searches[0]?.body).toMatchObject({ formid })
})

// Anchor lies on `FLOOR`. A stored filter for that floor includes it, so the search is scoped to
// the floor; a filter for `CANAL` excludes it, so no scope is sent.
test.each([
  ['around the old place', 'leaves it in', [FLOOR], FLOOR],
  ['anywhere', 'leaves it out', [CANAL], undefined],
])('another place is searched %s if the stored filter %s', async (_, __, locationfilter, scope) => {
  const stored = { resourcetypefilter: [RESOURCE.desk], locationfilter }
  // Anchor is a desk, so its search reads the filter stored under the desks' form.
  const { searches } = await open(SwapLocation, { conflictedLocation: ANCHOR }, null, () => {
    void useUserProfileStore().profile.setKey(filterKey(DESKS), stored)
  })
  const [search] = searches.map(({ body }) => body as LocationSearchRequest)
  expect(search?.scope).toBe(scope)
  // `currentuserfilters` is JSON text keyed by form id; the stored location filter must arrive in
  // it unchanged, whatever the scope.
  expect(JSON.parse(search?.currentuserfilters ?? '')[DESKS]).toMatchObject({ locationfilter })
})

test('a phone’s map has the same cards below it', async () => {
  const { onConfirm } = await open(SwapLocation, { conflictedLocation: ANCHOR })
  await page.getByRole('button', { name: 'Map', exact: true }).click()
  await expect.element(page.getByRole('heading', { name: 'Canal' })).toBeVisible()
  // Dock has no card here, so the button below needs no place name to mean Canal.
  await expect.element(page.getByRole('heading', { name: 'Dock' })).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Choose this location instead' }).click()
  await page.getByRole('button', { name: 'Confirm' }).click()
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(CANAL)
})
