/*
 * Checks how a user changes where they attend a reservation: from one of its places, from another,
 * or remotely. `showPlaces` renders the slide-up with two places and user 7 attending at Bridge,
 * and returns the reactive reservation. The tests then compare three things: what the panel shows,
 * what was sent to the server, and what the reservation holds afterwards.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, reactive } from 'vue'
import { ATTENDEE_LOCATION } from '@/core/codes'
import { Attendee } from '@/core/records/people/attendee'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { User } from '@/core/records/people/user'
import { expectAccessible, serve, show, type AskedRequest } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import OperationOverlay from '@/ui/operations/OperationOverlay.vue'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import ReservationLocationsSlideUp from './ReservationLocationsSlideUp.vue'

const { PHYSICAL, REMOTE } = ATTENDEE_LOCATION
const ATTENDANCE = 'setreservationattendance'

/**
 * The reservation starts in an hour and ends in two, so attendance can still be changed; `more`
 * overrides single fields. It is reactive so that the panel follows changes made to its attendees.
 */
async function showPlaces(more: Partial<ReservationOccurrence> = {}) {
  const start = new Date(Date.now() + 3_600_000)
  const reservation = reactive(
    new ReservationOccurrence({
      id: '5',
      startdate: start,
      utcstartdate: start,
      utcenddate: new Date(start.getTime() + 3_600_000),
      locations: [1, 2],
      attendees: [new Attendee({ userid: 7, locationid: 2, physicallocation: PHYSICAL })],
      ...more,
    }),
  )
  // The stores are filled in setup, before the first render, so the slide-up finds the user, the
  // place names and its own entry in the navigator.
  const Page = defineComponent(() => {
    useUserStore().primaryUser = new User({ id: 7 })
    useUserStore().setTargetUserById(7)
    useLocationInfoStore().updateCache([
      { id: 1, name: 'Anchor' },
      { id: 2, name: 'Bridge' },
    ])
    useSlideUpNavigatorStore().push('PLACES')
    return () => [
      h(ModalRoot),
      h(OperationOverlay),
      h(ReservationLocationsSlideUp, {
        slideUp: 'PLACES',
        reservation,
        locationIds: reservation.locations,
      }),
    ]
  })
  await show(Page)
  return reservation
}

/**
 * Reduces each request to the pair of attendance and place, so that a test can compare the order
 * of several.
 */
const sent = (requests: AskedRequest[]) =>
  requests.map(({ body }) => {
    const { physicallocation, locationid } = body as Record<string, number>
    return [physicallocation, locationid]
  })

test('of several quick choices the last one counts, and one follows the other', async () => {
  // Each request stays open until the test calls its resolver, which makes it possible to click
  // while one is still under way.
  const answers: (() => void)[] = []
  const requests = serve(ATTENDANCE, () => new Promise<void>((resolve) => answers.push(resolve)))
  serve('getuserstatus', [])
  const reservation = await showPlaces()
  const remote = page.getByRole('switch').or(page.getByRole('checkbox'))
  await expect.element(page.getByRole('button', { name: /Bridge.*attending/ })).toBeVisible()
  await expectAccessible(page.getByRole('dialog'))

  // The first click sends remote attendance at once. The next three go to in person, remote and in
  // person again while that request is open, so only the last of them needs sending.
  await remote.click()
  await expect.element(remote).toBeChecked()
  await remote.click()
  await remote.click()
  await remote.click()
  // The panel shows the latest choice before the server has answered anything.
  await expect.element(page.getByRole('button', { name: /Anchor.*attending/ })).toBeVisible()
  expect(requests).toHaveLength(1)
  answers[0]?.()
  await expect.poll(() => requests.length).toBe(2)
  answers[1]?.()
  // The two choices in between are never sent. Coming back from remote gives place 1, the
  // reservation's first, and not Bridge, where the user was before.
  expect(sent(requests)).toEqual([
    [REMOTE, 0],
    [PHYSICAL, 1],
  ])
  expect(reservation.attendees[0]).toMatchObject({ physicallocation: PHYSICAL, locationid: 1 })
})

test('what the server refuses can be tried again, or is as it was', async () => {
  // The first request and the repeated one both fail, so the choice is between trying again and
  // giving up.
  const requests = serve(ATTENDANCE, 500)
  const reservation = await showPlaces()
  const remote = page.getByRole('switch').or(page.getByRole('checkbox'))
  await remote.click()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => requests.length).toBe(2)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(remote).not.toBeChecked()
  // Cancel restores both fields, the attendance and the place, to what they were before the click.
  expect(reservation.attendees[0]).toMatchObject({ physicallocation: PHYSICAL, locationid: 2 })
})

test('a place’s panel closes once it is chosen, also at the second try', async () => {
  // The answers are used in turn: the first try fails and the second succeeds.
  serve(ATTENDANCE, 500, {})
  serve('getuserstatus', [])
  const reservation = await showPlaces()
  await page.getByRole('button', { name: 'Anchor' }).click()
  const attend = page.getByRole('button', { name: 'I’ll attend here' })
  await attend.click()
  await page.getByRole('button', { name: 'Try again' }).click()
  // The place's own panel must close after the retry too, not only when the first request
  // succeeds.
  await expect.element(attend).not.toBeInTheDocument()
  await expect.element(page.getByRole('button', { name: /Anchor.*attending/ })).toBeVisible()
  expect(reservation.attendees[0]).toMatchObject({ physicallocation: PHYSICAL, locationid: 1 })
})

test('nobody changes where they were', async () => {
  // Only the end is overridden, to a minute ago. The start stays an hour ahead, so it is the end
  // that locks the choice.
  await showPlaces({ utcenddate: new Date(Date.now() - 60_000) })
  // Waits for the panel first; otherwise the check for a missing checkbox would pass on a page
  // that hasn't rendered yet.
  await expect.element(page.getByRole('button', { name: /Bridge/ })).toBeVisible()
  await expect.element(page.getByRole('checkbox')).not.toBeInTheDocument()
})
