import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, Suspense } from 'vue'
import { ATTENDEE_LOCATION, ATTENDEE_TYPE } from '@/core/codes'
import { Attendee } from '@/core/records/people/attendee'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import {
  ATTENDEES_SLIDE_UP,
  SUMMARY_SLIDE_UP,
  useReservationPanelsStore,
} from '@/reservation-actions/reservationPanelsStore'
import { useReservationSummaryStore } from '@/reservation-actions/reservationSummaryStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import ReservationPanels from './ReservationPanels.vue'

const HOUR = 3_600_000
const { PHYSICAL, REMOTE, LEGACY } = ATTENDEE_LOCATION
const button = (name: string | RegExp) => page.getByRole('button', { name })

const SignedIn = defineComponent({
  async setup() {
    await signInToDemo()
    await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
    return () => h(ReservationPanels)
  },
})

function attendee(userid: number, more: Partial<Attendee> = {}) {
  const attendeetype = userid === 1 ? ATTENDEE_TYPE.HOST : ATTENDEE_TYPE.REQUIRED
  return new Attendee({ userid, attendeetype, directassign: true, ...more })
}

/** Opens a panel about a meeting of the signed-in person that has just begun. */
async function open(panel: string, attendees = [attendee(1), attendee(2)]) {
  await show({
    render: () => h(Suspense, null, { default: () => h('div', [h(ModalRoot), h(SignedIn)]) }),
  })
  await expect.poll(() => useUserStore().targetUserId).toBe(1)
  await expect.poll(() => useSettingsStore().forms.length).toBeGreaterThan(0)
  const [utcstartdate, utcenddate] = [-1, 1].map((hours) => new Date(Date.now() + hours * HOUR))
  const reservation = new ReservationOccurrence({
    id: '7',
    subject: 'Shown',
    attendees,
    utcstartdate,
    utcenddate,
  })
  const refreshed: string[] = []
  useReservationPanelsStore().open(panel, reservation, () => refreshed.push(reservation.id))
  return refreshed
}

beforeEach(async () => {
  await serveDemo()
  serve('chat/hooks', { chats: [] })
})

test('links in the text act on the reservation that is shown, wherever they are pressed', async () => {
  serve('GetOccurrenceHtmlSummary', {
    metaData: { htmloutput: '<a href="fennoro://demo/RE/99"><i><b>End it</b></i></a>' },
  })
  const ended = serve('EndNow', {})
  const refreshed = await open(SUMMARY_SLIDE_UP)
  await expect.element(page.getByText('End it')).toBeVisible()
  await expectAccessible(page.getByRole('dialog'))
  await page.getByText('End it').click()
  await expect.poll(() => refreshed).toEqual(['7'])
  expect(ended.map(({ body }) => body)).toMatchObject([{ reservationId: '7' }])
  await expect.poll(() => useSlideUpNavigatorStore().isEmpty).toBe(true)
})

test('a text that doesn’t come says so, and comes with another try', async () => {
  serve('GetOccurrenceHtmlSummary', 503, { metaData: { htmloutput: 'Here it is' } })
  await open(SUMMARY_SLIDE_UP)
  await expect.element(page.getByRole('alert')).toHaveTextContent('couldn’t be loaded')
  await expect.element(button('Edit')).toBeEnabled()
  await button('Try again').click()
  await expect.element(page.getByText('Here it is')).toBeVisible()
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
})

test('an action elsewhere brings the new text', async () => {
  serve(
    'GetOccurrenceHtmlSummary',
    { metaData: { htmloutput: 'Before' } },
    { metaData: { htmloutput: 'After' } },
  )
  serve('AcceptInvitation', {})
  await open(SUMMARY_SLIDE_UP)
  await expect.element(page.getByText('Before')).toBeVisible()
  await useReservationSummaryStore().accept(new ReservationOccurrence({ id: '7' }))
  await expect.element(page.getByText('After')).toBeVisible()
})

test('attendees are found by where they are and by name, and everybody but oneself is reached', async () => {
  await open(ATTENDEES_SLIDE_UP, [
    attendee(1, { physicallocation: PHYSICAL }),
    attendee(2, { physicallocation: REMOTE }),
    attendee(3, { physicallocation: LEGACY }),
  ])
  const people = page.getByRole('listitem')
  await expect.poll(() => people.elements().length).toBe(3)
  await expect.element(people.first().getByRole('button')).toBeDisabled()
  await expectAccessible(page.getByRole('dialog'))

  const name = people.nth(1).element().querySelector('bdi')?.textContent ?? ''
  await page.getByRole('textbox').fill(name.slice(1, 4).toUpperCase())
  await expect.poll(() => people.elements().length).toBe(1)
  await button('Remote (1)').click()
  await expect.element(page.getByRole('textbox')).toHaveValue('')
  await expect.element(people).toHaveTextContent(name)
  await expect.element(button('Contact all')).not.toBeInTheDocument()

  // From a search that was given up.
  useNewReservationStore().updateBookingFormContext({ neargroups: [4], buildings: [9], scope: 8 })
  await button('All (3)').click()
  await button('Contact all').click()
  await button(/^Meet with/).click()
  const { requiredattendees, ...context } = useNewReservationStore().bookingFormContext
  expect(requiredattendees.map(({ userid }) => userid)).toEqual([2, 3, 1])
  expect(context).toMatchObject({ neargroups: [], buildings: [], scope: null })
})

test('a group shows ten people at a time, and is invited as a group that has answered nothing yet', async () => {
  const collabgroups = [{ collabgroupid: 4, collabgrouptype: 1 }]
  const invited = Array.from({ length: 11 }, (_, index) =>
    attendee(2 * index + 3, {
      collabgroups,
      directassign: false,
      locationid: 5,
      newestresponsetype: 1,
    }),
  )
  await open(ATTENDEES_SLIDE_UP, [attendee(1), ...invited])
  const name = 'Visitor entrance'
  await button(`View ${name}`).click()
  const panel = page.getByRole('dialog', { name })
  const people = panel.getByRole('listitem')
  await expect.poll(() => people.elements().length).toBe(10 + 1)
  await panel.getByRole('button', { name: 'Load more' }).click()
  await expect.poll(() => people.elements().length).toBe(11 + 1)
  await panel.getByRole('button', { name: 'Close', exact: true }).click()

  await page
    .getByRole('listitem')
    .filter({ hasText: name })
    .getByRole('button', { name: 'Options' })
    .click()
  await button('Meet with 11 members').click()
  const [first] = useNewReservationStore().bookingFormContext.requiredattendees
  expect(first).toMatchObject({ userid: 3, attendeetype: ATTENDEE_TYPE.REQUIRED, collabgroups })
  expect(first).toMatchObject({ directassign: false })
  expect([first?.locationid, first?.newestresponsetype]).toEqual([undefined, undefined])
})

test('whoever came with a group that isn’t ours to see is listed by name', async () => {
  const collabgroups = [{ collabgroupid: 4711, collabgrouptype: 2 }]
  await open(ATTENDEES_SLIDE_UP, [attendee(1), attendee(3, { collabgroups, directassign: false })])
  await expect.element(button('All (2)')).toBeVisible()
  await expect.poll(() => page.getByRole('listitem').elements().length).toBe(2)
})
