import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import type { DemoServer } from '../../demo/server'
import {
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  MIN_DATE,
  RECURRENCE_RANGES,
  RECURRENCE_TYPES,
} from '@/core/codes'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { convertDateToASPNET, toServerIsoString, zonedWallClockToUtc } from '@/core/dates/dates'
import { REPEAT_ON_KEYS } from '@/core/dates/weekdays'
import { saveReservation } from '@/core/endpoints/reservationChanges'
import { provideHost } from '@/core/host'
import { Attendee } from '@/core/records/people/attendee'
import { isSame } from '@/core/records/recordCopy'
import { ReservationRecurrence } from '@/core/records/reservations/recurrence'
import {
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { expectAccessible, serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { ianaZone } from '@/profile/ianaZone'
import { loadOccurrence, readOccurrence } from '@/reservation-actions/loadOccurrence'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import ReservationForm from './ReservationForm.vue'

let demo: DemoServer
beforeEach(async () => {
  demo = await serveDemo()
})

const name = 'Lighthouse'
const submit = () => page.getByRole('button', { name: 'Confirm reservation' })

/** Far enough ahead that nothing is booked yet. */
function at(hours: number) {
  const day = addDays(startOfDay(new Date()), 200)
  return new Date(day.setHours(hours))
}

async function open(more: Partial<ReservationOccurrence> = {}, props: object = {}, isFree = true) {
  const reservation = ref<ReservationOccurrence>()
  const onAfterSave = vi.fn()
  const Page = defineComponent({
    render: () => [
      reservation.value &&
        h(ReservationForm, {
          key: reservation.value.id,
          reservation: reservation.value,
          onAfterSave,
          ...props,
        }),
      h(ModalRoot),
    ],
  })
  const shown = await show(Page)
  await signInToDemo()
  provideHost({ settings: useSettingsStore })
  await Promise.all([
    useUserStore().loadUsers(),
    useSettingsStore().initSettings(),
    useUserProfileStore().profile.validateProfile(),
  ])
  const places = await useLocationInfoStore().loadFastLocations()
  const place = places.find((row) => row.name === name)
  const timezone = useSettingsStore().timezone ?? null
  const [startdate, enddate] = [more.startdate ?? at(9), more.enddate ?? at(10)]
  reservation.value = toTrackedReservation({
    startdate,
    enddate,
    utcstartdate: zonedWallClockToUtc(startdate, ianaZone(timezone)),
    utcenddate: zonedWallClockToUtc(enddate, ianaZone(timezone)),
    timezone,
    locations: [Number(place?.id)],
    ...more,
  })
  if (isFree) await expect.element(submit()).toBeEnabled()
  return { shown, onAfterSave, given: reservation.value, reservation }
}

/** Somebody else has the places from 9 to 11. */
function serveTaken() {
  return serve('GetReservationTimesByLocationIds', ({ body }: AskedRequest) => [
    {
      locationid: (body as { locationIds: number[] }).locationIds[0],
      reservationid: '99',
      occurrenceprepstart: convertDateToASPNET(at(9)),
      occurrencecleanupend: convertDateToASPNET(at(11)),
    },
  ])
}

test('what was found is booked with one press, and stays as it was for who handed it over', async () => {
  const { shown, onAfterSave, given } = await open()
  await expectAccessible(shown)
  await page.getByLabelText('Subject').fill('Offsite')
  await submit().click()
  await expect.poll(() => onAfterSave.mock.calls).toMatchObject([[{ id: expect.any(String) }]])
  expect(given).toMatchObject({ id: '', subject: '' })
})

/** Saves lose their response, and the look-up fails too until `comeBack` is called. */
function loseAnswers() {
  let isDown = true
  serve('loadreservationoccurrences', ({ url, headers, body }: AskedRequest) =>
    isDown
      ? 503
      : demo.fetch(new Request(url, { method: 'POST', headers, body: JSON.stringify(body) })),
  )
  const saves = serve('Save6', async ({ url, headers, body }: AskedRequest) => {
    await demo.fetch(new Request(url, { method: 'POST', headers, body: JSON.stringify(body) }))
    throw new TypeError('Failed to fetch')
  })
  return { saves, comeBack: () => (isDown = false) }
}

const twoWeeks = () =>
  new ReservationRecurrence({
    recurrencetype: RECURRENCE_TYPES.WEEKLY,
    frequency: 1,
    [REPEAT_ON_KEYS[(at(9).getDay() + 6) % 7] ?? '']: true,
    range: RECURRENCE_RANGES.END_AFTER,
    endafter: 2,
  })

test.each([
  ['an empty answer', () => new Response('')],
  ['“null”', () => null],
  ['no patience', () => 408],
  ['a failure', () => 500],
])('what is saved is no failure, though %s says nothing of it', async (_, answer) => {
  // For somebody else, and from the next week on.
  const { onAfterSave } = await open({
    attendees: [new Attendee({ userid: 7, attendeetype: ATTENDEE_TYPE.HOST })],
    reservationrecurrence: twoWeeks(),
  })
  const saves = serve('Save6', async ({ url, headers, body }: AskedRequest) => {
    await demo.fetch(new Request(url, { method: 'POST', headers, body: JSON.stringify(body) }))
    return answer()
  })
  await submit().click()
  await expect.poll(() => onAfterSave.mock.calls).toMatchObject([[{ id: expect.any(String) }]])
  expect(saves).toHaveLength(1)
})

test('a save whose answer was lost is not done twice', async () => {
  const { onAfterSave } = await open()
  const { saves, comeBack } = loseAnswers()
  await submit().click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('isn’t known yet')
  comeBack()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => onAfterSave.mock.calls.length).toBe(1)
  expect(saves).toHaveLength(1)
})

test('a place that is taken already is told when the form opens, before anything is typed', async () => {
  serveTaken()
  await open({}, {}, false)
  await expect.element(page.getByText('Already booked')).toBeVisible()
  await expect.element(submit()).toBeDisabled()
})

test('whoever goes on editing after a lost answer changes what is booked, and is not in their own way', async () => {
  await open()
  const { comeBack } = loseAnswers()
  await submit().click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  comeBack()
  await page.getByRole('button', { name: 'Cancel' }).click()
  const save = page.getByRole('button', { name: 'Save', exact: true })
  await expect.element(save).toBeDisabled()
  await expect.element(page.getByText('Already booked')).not.toBeInTheDocument()
  const saves = serve('Save6', { id: '1' })
  await page.getByLabelText('Subject').fill('Retreat')
  await save.click()
  await expect.poll(() => saves).toHaveLength(1)
  expect(saves[0]?.body).toMatchObject({ subject: 'Retreat', reservationId: expect.any(String) })
})

const lostBookings: [string, Partial<ReservationOccurrence>, Partial<ReservationOccurrence>][] = [
  ['unchanged', {}, {}],
  ['with other notes', {}, { notes: 'By the window' }],
  ['at another time', {}, { enddate: at(11) }],
  ['as a series', { reservationrecurrence: twoWeeks() }, {}],
]
test.each(lostBookings)('a form that is back %s finds its booking', async (_, more, changes) => {
  const { reservation } = await open(more, { openedAt: 1 })
  const { comeBack } = loseAnswers()
  await submit().click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('isn’t known yet')
  comeBack()
  reservation.value = undefined
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await open(more, { openedAt: 1, changes }, false)
  const save = page.getByRole('button', { name: 'Save', exact: true })
  await expect.element(save).toBeVisible()
  await expect.element(page.getByText('Already booked')).not.toBeInTheDocument()
  await expect.poll(() => save.element().matches(':disabled')).toBe(isSame(changes, {}))
})

test('a failed look-up for a lost booking can be cancelled, and comes again before a save', async () => {
  const { reservation } = await open({}, { openedAt: 1 })
  const { saves } = loseAnswers()
  await submit().click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  reservation.value = undefined
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await open({}, { openedAt: 1, changes: {} }, false)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(submit()).toBeEnabled()
  await submit().click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('isn’t known yet')
  expect(saves).toHaveLength(1)
})

test('who has the place now is told after a refused save, with ways out', async () => {
  await open()
  serveTaken()
  serve('Save6', Response.json({ message: 'It is taken.' }, { status: 409 }))
  await submit().click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('It is taken.')
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(submit()).toBeDisabled()
  const saves = serve('Save6', { id: '1' })
  await page.getByLabelText('Subject').click()
  await userEvent.keyboard('{Enter}')
  await page.getByRole('button', { name: 'Fix' }).click()
  serve('GetReservationTimesByLocationIds', [])
  await page.getByRole('button', { name: 'Start at 11:00' }).click()
  await expect.element(submit()).toBeEnabled()
  await expect.element(page.getByText('Already booked')).not.toBeInTheDocument()
  expect(saves).toEqual([])
})

test('a rule refuses before anything is saved, and what was typed stays', async () => {
  const saves = serve('Save6', { id: '1' })
  await open()
  await page.getByLabelText('Subject').fill('Summer party')
  await submit().click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('People work next door')
  await page.getByRole('dialog').getByRole('button').click()
  await expect.element(submit()).toBeEnabled()
  await expect.element(page.getByLabelText('Subject')).toHaveValue('Summer party')
  expect(saves).toEqual([])
})

test('what a rule changes is saved, the moments too', async () => {
  const onSave = vi.fn((reservation: ReservationOccurrence) => ({ id: '', reservation }))
  await open({ subject: 'Interview', enddate: new Date(at(9).setMinutes(15)) }, { onSave })
  await submit().click()
  await expect.poll(() => onSave.mock.calls.length).toBe(1)
  const [saved] = onSave.mock.calls[0] ?? []
  const minutes = (Number(saved?.utcenddate) - Number(saved?.utcstartdate)) / 60_000
  expect([minutes, saved?.categories]).toEqual([45, [3]])
})

test('without its places the form still asks when, and takes them up once they can be read', async () => {
  serve('GetLocations', 503)
  await open({}, {}, false)
  await page.getByRole('button', { name: 'Cancel', exact: true }).click()
  await expect.element(page.getByText('Start time')).toBeVisible()

  serve('GetLocations', ({ url, method, headers, body }: AskedRequest) =>
    demo.fetch(new Request(url, { method, headers, body: JSON.stringify(body) })),
  )
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText(name, { exact: true }).first()).toBeVisible()
})

const weekly = () =>
  new ReservationRecurrence({
    recurrencetype: RECURRENCE_TYPES.WEEKLY,
    repeaton: 1 << at(9).getDay(),
    endafter: 3,
  })
const save = () => page.getByRole('button', { name: 'Save', exact: true })
const notice = () => page.getByText('was changed in the meantime')

/** Opens a saved reservation, which a colleague then moves to 14:00, with notes and a guest. */
async function editWhileMoved(kind: 'single' | 'date' | 'series' = 'single') {
  const { given, reservation, onAfterSave } = await open({
    subject: 'Planning',
    attendees: [new Attendee({ userid: 1, attendeetype: ATTENDEE_TYPE.HOST })],
    ...(kind !== 'single' && { reservationrecurrence: weekly() }),
  })
  const { id } = await saveReservation(buildSave6RequestWithTimezone(given))
  const occurrencedate =
    kind === 'series' ? MIN_DATE : toServerIsoString(given.utcstartdate ?? given.startdate)
  const read = () => readOccurrence({ reservationid: id, occurrencedate })
  reservation.value = await read()
  await expect.element(save()).toBeVisible()

  const moved = Object.assign(await read(), {
    startdate: at(14),
    enddate: new Date(at(14).setMinutes(30)),
    notes: 'Bring the figures',
  })
  moved.attendees.push(new Attendee({ userid: 7, attendeetype: ATTENDEE_TYPE.REQUIRED }))
  await saveReservation(buildSave6RequestWithTimezone(moved))
  return { onAfterSave, read, moved }
}

test.each(['single', 'date', 'series'] as const)(
  'what a colleague has changed meanwhile is kept, and judged before it is saved: %s',
  async (kind) => {
    const { onAfterSave, read } = await editWhileMoved(kind)
    // A rule makes interviews 45 minutes long: that is not the person's choice of a time.
    await page.getByLabelText('Subject').fill('Interview')
    await save().click()
    await expect.element(notice()).toBeVisible()
    await expect.element(notice()).toHaveFocus()
    expect(await read()).toMatchObject({ subject: 'Planning' })
    await save().click()
    await expect.poll(() => onAfterSave.mock.calls.length).toBe(1)
    expect(await read()).toMatchObject({
      subject: 'Interview',
      startdate: at(14),
      enddate: new Date(at(14).setMinutes(45)),
      notes: 'Bring the figures',
      attendees: [{ userid: 1 }, { userid: 7 }],
    })
  },
)

test.each([
  ['series', RECURRENCE_TYPES.WEEKLY],
  ['date', RECURRENCE_TYPES.OCCURRENCE],
] as const)('Edit reads a %s with a type that the server saves', async (kind, recurrencetype) => {
  const { read } = await editWhileMoved(kind)
  const request = buildSave6RequestWithTimezone(await loadOccurrence(await read()))
  expect(request).toMatchObject({ recurrencetype })
  await expect(saveReservation(request)).resolves.toHaveProperty('id')
})

test('a failed read doesn’t hinder the save, and "Try again" reads once more', async () => {
  await editWhileMoved()
  serve('loadreservationoccurrence', 503, ({ url, headers, body }: AskedRequest) =>
    demo.fetch(new Request(url, { method: 'POST', headers, body: JSON.stringify(body) })),
  )
  const saves = serve('Save6', 409)
  await page.getByLabelText('Subject').fill('Retreat')
  await save().click()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(notice()).toBeVisible()
  expect(saves).toHaveLength(1)
})

test('a guest’s response is saved along, without a second press', async () => {
  await editWhileMoved()
  await page.getByLabelText('Subject').fill('Retreat')
  await save().click()
  await expect.element(notice()).toBeVisible()
  serve('loadreservationoccurrence', async ({ url, headers, body }: AskedRequest) => {
    const request = new Request(url, { method: 'POST', headers, body: JSON.stringify(body) })
    const stored = await (await demo.fetch(request)).json()
    stored.attendees[1].responsetype = ATTENDEE_RESPONSE_TYPE.ACCEPTED
    return stored
  })
  const saves = serve('Save6', { id: '1' })
  await save().click()
  await expect.poll(() => saves[0]?.body).toMatchObject({ acceptedAttendees: [1, 7] })
})

test.each([
  ['', false, 10],
  [' whose time shows as free', true, 9],
])('in a moved meeting%s, only who has something else is busy', async (_, showtimeasfree, hour) => {
  const hosts = [1, 7].map((userid) => new Attendee({ userid, attendeetype: ATTENDEE_TYPE.HOST }))
  const [startdate, enddate] = [9, 10].map((hours) => new Date(at(hours).setMinutes(30)))
  const changes = { startdate, enddate }
  const { given, reservation } = await open({ attendees: hosts, showtimeasfree }, { changes })
  await useFeatureFlagsStore().load()
  const { id } = await saveReservation(buildSave6RequestWithTimezone(given))
  const another = { startdate: at(hour), enddate: at(hour + 1), attendees: hosts.slice(1) }
  await saveReservation(
    buildSave6RequestWithTimezone(toTrackedReservation({ timezone: given.timezone, ...another })),
  )

  const occurrencedate = toServerIsoString(given.utcstartdate ?? given.startdate)
  reservation.value = await readOccurrence({ reservationid: id, occurrencedate })
  await expect.element(save()).toBeVisible()
  await expect.element(page.getByText('1 attendee is busy').first()).toBeVisible()
})

const sentTimes = { startdate: '2030-01-07T09:00:00Z', enddate: '2030-01-07T10:00:00Z' }

test('a reservation that has become private is neither taken up nor sent back', async () => {
  const { moved } = await editWhileMoved()
  const masked = { id: moved.id, ...sentTimes, subject: 'Private', isanonymous: true }
  serve('loadreservationoccurrence', masked)
  const saves = serve('Save6', { id: '1' })
  await page.getByLabelText('Subject').fill('Retreat')
  await save().click()
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  await expect.element(notice()).not.toBeInTheDocument()
  expect(saves).toEqual([])
})

test.each([
  ['single', 'is no longer found at its former date', [404], RECURRENCE_TYPES.NONE],
  ['date', 'is answered with the type of its series', [], RECURRENCE_TYPES.WEEKLY],
] as const)('what is edited stays the same: %s, which %s', async (kind, _, first, type) => {
  const { moved } = await editWhileMoved(kind)
  const stored = { id: moved.id, ...sentTimes, notes: 'News' }
  serve('loadreservationoccurrence', ...first, {
    ...stored,
    reservationrecurrence: { recurrencetype: type },
  })
  const saves = serve('Save6', { id: moved.id })
  await page.getByLabelText('Subject').fill('Retreat')
  await save().click()
  await expect.element(notice()).toBeVisible()
  await save().click()
  await expect
    .poll(() => saves[0]?.body)
    .toMatchObject({
      notes: 'News',
      recurrencetype: moved.reservationrecurrence?.recurrencetype,
    })
})
