import { expect, test } from 'vitest'
import { page as browserPage, type Locator } from 'vitest/browser'
import { ATTENDEE_LOCATION, ATTENDEE_TYPE, FIELD_DATATYPES } from '@/core/codes'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { convertASPNETtoDate } from '@/core/dates/dates'
import type { LocationSearchRequest } from '@/core/records/places/locationSearch'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { currentRouteName, takePageData } from '@/core/navigation'
import { expectAccessible, serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { filterKey, useUserProfileStore } from '@/profile/userProfileStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { useIntlStore } from '@/session/intlStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { defineComponent, h, ref } from 'vue'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { useToastStore } from '@/ui/toasts/toastStore'
import BookPage from './BookPage.vue'
import type { CardPlace } from './results/cardPlace'

const SEARCH = 'Services/LocationsWS.svc/QueryLocationInfo'
/** A day with hardly any demo bookings. */
const sunday = addDays(startOfDay(new Date()), 7 - new Date().getDay())
const routes = ['authenticated.reservation-form', 'authenticated.book'].map((name) => ({
  path: `/${name}`,
  name,
  component: { render: () => null },
}))

async function hiddenPlace() {
  const places = await useLocationInfoStore().loadFastLocations()
  return places.find(({ name }) => name === 'Archive')?.id
}

/**
 * Opens the page with a booking form chosen, for Sunday from 14:00 to 15:00. After `answers`
 * searches, the server stops responding.
 */
async function openPage(bookingFormId: number, props = {}, slots = {}, answers = Infinity) {
  const demo = await serveDemo()
  const searches: LocationSearchRequest[] = []
  const server = { fails: false }
  serve(SEARCH, async ({ url, method, headers, body }: AskedRequest) => {
    searches.push(body as LocationSearchRequest)
    if (searches.length > answers) return new Promise<Response>(() => {})
    if (server.fails) return Response.json({ message: 'No' }, { status: 500 })
    const request = new Request(url, { method, headers, body: JSON.stringify(body) })
    const answer = await (await demo.fetch(request)).json()
    // Real servers also return places that administrators have hidden.
    answer.locations.splice(-1, 1, { ...answer.locations.at(-1), locationid: await hiddenPlace() })
    return answer
  })
  serve('chat/hooks', { chats: [] })
  const isReady = ref(false)
  const host = defineComponent({
    render: () => isReady.value && [h(ModalRoot), h(BookPage, props, slots)],
  })
  const page = await show(host, {}, {}, routes)
  await signInToDemo()
  await Promise.all([
    useSettingsStore().initSettings(),
    useUserStore().loadUsers(),
    useIntlStore().loadAuthenticatedTranslations('en', [
      'common',
      'culture',
      'mobile',
      'outlookui',
      'edit-res',
    ]),
  ])
  const at = (hour: number) => new Date(new Date(sunday).setHours(hour))
  useNewReservationStore().updateBookingFormContext({
    bookingFormId,
    timeSlot: { startTime: at(14), endTime: at(15) },
  })
  isReady.value = true
  const places = page.getByRole('listitem').getByRole('heading')
  await expect.poll(() => places.elements().length).toBeGreaterThan(3)
  return { page, places, searches, server }
}

test('places come at once, and one press leads to the reservation form', async () => {
  const { page, places, searches } = await openPage(2)
  await expectAccessible(page)
  const name = places.first().element().textContent?.trim()
  await places.first().getByRole('button').click()

  await expect.poll(currentRouteName).toBe('authenticated.reservation-form')
  const { reservation, formId, lastSearchInfo } = takePageData()
  expect(formId).toBe(2)
  expect(reservation?.startdate.getHours()).toBe(14)
  expect(reservation?.attendees.map((attendee) => attendee.name)).toEqual(['Mira Oduya'])
  expect(lastSearchInfo?.locations).toEqual([
    expect.objectContaining({ locationid: reservation?.locations[0], available: true }),
  ])
  expect(lastSearchInfo?.searchid).toBeTruthy()
  expect(name).toBeTruthy()
  expect(searches).toHaveLength(1)
})

test('who takes a place that others have is led to the form, which is told of it', async () => {
  serve('ReservationsWS.svc/GetReservationTimesByLocationIds', async ({ body }: AskedRequest) => {
    const [first] = (body as { locationIds: number[] }).locationIds
    const taken = [first, await hiddenPlace()]
    return taken.map((locationid) => ({ locationid, reservationid: 'r2' }))
  })
  const { page } = await openPage(2)
  await page.getByRole('button', { name: /^Unavailable/ }).click()
  // Only one button: the hidden place isn't offered here either.
  await page.getByRole('dialog').getByRole('heading', { level: 3 }).getByRole('button').click()
  await expect.poll(currentRouteName).toBe('authenticated.reservation-form')
  expect(takePageData().lastSearchInfo?.locations).toMatchObject([{ available: false }])
})

test('whoever books a desk comes to sit there, though the day says nothing of it yet', async () => {
  const { places } = await openPage(1)
  await places.first().getByRole('button').click()
  await expect.poll(currentRouteName).toBe('authenticated.reservation-form')
  const [host] = takePageData().reservation?.attendees ?? []
  expect(host?.physicallocation).toBe(ATTENDEE_LOCATION.PHYSICAL)
})

test('while further places are fetched, those on screen can be taken', async () => {
  const { places, searches } = await openPage(1, {}, {}, 1)
  // The cards above may still grow.
  const scrollToEnd = () => places.elements().at(-1)?.scrollIntoView()
  await expect.poll(() => (scrollToEnd(), searches.length)).toBe(2)
  await places.first().getByRole('button').click()
  await expect.poll(currentRouteName).toBe('authenticated.reservation-form')
})

async function chooseAnotherDay(page: Locator) {
  await page.getByRole('heading', { level: 1 }).getByRole('button').click()
  await page.getByRole('button', { name: /^Change date/ }).click()
  // In the middle of the month, where no neighbouring month has the same number.
  const day = new Date(new Date(sunday).setDate(sunday.getDate() === 10 ? 11 : 10))
  await page.getByRole('dialog').getByText(String(day.getDate()), { exact: true }).click()
  await page.getByRole('button', { name: 'Confirm' }).click()
  return day
}

test('another day searches anew, and so do filters that somebody does without', async () => {
  const { page, searches } = await openPage(2)
  const day = await chooseAnotherDay(page)
  await expect.poll(() => searches.length).toBe(2)
  const { startDate } = searches[1]?.appointmentdata ?? {}
  expect(convertASPNETtoDate(String(startDate))).toEqual(new Date(day.setHours(14)))

  await page.getByRole('button', { name: 'Clear', exact: true }).click()
  await expect.poll(() => searches.at(-1)?.ignoredcalculatedfilters).toEqual(['locationfilter'])
})

const { RESOURCE_TYPE, LOCATION_DRILLDOWN, NUMBER, LIST, DATE } = FIELD_DATATYPES
const filterFields = [
  { fieldname: 'resourcetypefilter', code: 'resource-type-filter', datatype: RESOURCE_TYPE },
  { fieldname: 'locationfilter', code: 'location-filter', datatype: LOCATION_DRILLDOWN },
  { fieldname: 'seatingCapacity', code: 'seatingCapacity', datatype: NUMBER, value: 2 },
].map((field) => ({ ...field, name: field.code, range: { min: 0, max: 20 } }))

test('a filter that its field only proposes narrows nothing, and each form has its own places', async () => {
  serve('GetLocationFilters2', filterFields)
  const { page, places, searches } = await openPage(1)
  const newest = () => {
    const { formid, currentuserfilters } = searches.at(-1) ?? {}
    return JSON.parse(String(currentuserfilters))[Number(formid)]
  }
  const { profile, profileCfk } = useUserProfileStore()
  const desk = (await useLocationInfoStore().loadFastLocations()).find(
    ({ name }) => name === '2.104',
  )
  void profile.setKey(filterKey(1), { ...profileCfk(1), locationfilter: [desk?.id] })
  useNewReservationStore().updateBookingFormContext({ forceNewBookingForm: true })
  await expect.poll(newest).toEqual({ resourcetypefilter: [2], locationfilter: [desk?.id] })

  await page.getByRole('button', { name: /Filters$/ }).click()
  const panel = page.getByRole('dialog')
  await panel.getByRole('combobox').click()
  await panel.getByRole('option', { name: 'Meeting rooms' }).click()
  await panel.getByRole('button', { name: 'Done' }).click()
  await expect.poll(newest).toMatchObject({ locationfilter: [] })
  await expect.poll(() => places.elements().length).toBeGreaterThan(3)
})

test('other seats are stored alone, without what the fields only propose', async () => {
  const proposed = { fieldname: 'view', code: 'view', name: 'View', datatype: NUMBER, value: 4 }
  serve('GetLocationFilters2', [...filterFields, proposed])
  const { page } = await openPage(2)
  await page.getByRole('heading', { level: 1 }).getByRole('button').click()
  await page.getByRole('button', { name: /^Attendees/ }).click()
  const panel = page.getByRole('dialog')
  await panel.getByRole('button', { name: /^Increase|^More/ }).click()
  await panel.getByRole('button', { name: 'Confirm' }).click()
  const stored = () => useUserProfileStore().profileCfk(2)
  await expect.poll(() => stored().seatingCapacity).toBeGreaterThan(0)
  expect(stored()).not.toHaveProperty('view')
})

test.each([
  ['in a search for desks', 1],
  ['in a search for anything', -1],
])('a desk’s form doesn’t show colleagues, so it doesn’t invite them: %s', async (_, form) => {
  const { page, searches } = await openPage(2)
  useNewReservationStore().updateBookingFormContext({
    bookingFormId: form,
    requiredattendees: [{ userid: 7, attendeetype: ATTENDEE_TYPE.REQUIRED }],
    forceNewBookingForm: true,
  })
  await expect.poll(() => searches.length).toBe(2)
  const desks = page.getByRole('heading', { name: /^\d\.\d+/ })
  await desks.first().getByRole('button').click()
  await expect.poll(currentRouteName).toBe('authenticated.reservation-form')
  const { attendees = [] } = takePageData().reservation ?? {}
  expect(attendees.map(({ attendeetype }) => attendeetype)).toEqual([ATTENDEE_TYPE.HOST])
})

test('seats for everyone go with the search, chosen ones stay', async () => {
  serve('GetLocationFilters2', filterFields)
  const { page, searches } = await openPage(2)
  const requiredattendees = [7, 8].map((userid) => ({
    userid,
    attendeetype: ATTENDEE_TYPE.REQUIRED,
    physicallocation: ATTENDEE_LOCATION.PHYSICAL,
  }))
  const searchAnew = async () => {
    const { length } = searches
    useNewReservationStore().updateBookingFormContext({
      requiredattendees,
      forceNewBookingForm: true,
    })
    await expect.poll(() => searches.length).toBeGreaterThan(length)
  }
  const confirmAfter = async (name: RegExp) => {
    await page.getByRole('button', { name: /^Attendees/ }).click()
    const panel = page.getByRole('dialog')
    await panel.getByRole('button', { name }).first().click()
    await panel.getByRole('button', { name: 'Confirm' }).click()
  }
  const seats = () => JSON.parse(String(searches.at(-1)?.currentuserfilters))[2].seatingCapacity

  await searchAnew()
  await page.getByRole('heading', { level: 1 }).getByRole('button').click()
  await confirmAfter(/^Remove/)
  await expect.poll(seats).toBe(1)
  await searchAnew()
  expect(seats()).toBeUndefined()

  await confirmAfter(/^Increase|^More/)
  await expect.poll(seats).toBe(3)
  await searchAnew()
  expect(seats()).toBe(3)
})

test('a search that begins at hours other than the form’s says so, once', async () => {
  await openPage(1)
  expect(useToastStore().toastsList.map(({ message }) => message)).toEqual([
    'This time doesn’t match the work periods.',
  ])
})

test('whoever is to be near but has booked nothing is named, for each day anew', async () => {
  serve('findacolleague', [{ userid: 7, reservations: [], collabgroupids: [] }])
  const { page } = await openPage(2)
  useNewReservationStore().updateBookingFormContext({ near: [7], forceNewBookingForm: true })
  const notices = () =>
    useToastStore().toastsList.filter(({ message }) => message.endsWith('nothing that day'))
  await expect.poll(notices).toHaveLength(1)
  await chooseAnotherDay(page)
  await expect.poll(notices).toHaveLength(2)
})

test('filters come late rather than never, with their fields’ hints', async () => {
  const kinds = { locationfilter: LOCATION_DRILLDOWN, layout: LIST, refurbished: DATE }
  const fields = Object.entries(kinds).map(([name, datatype]) => ({
    fieldname: name,
    code: name,
    name,
    datatype,
    hint: `About ${name}`,
    forms: [1],
  }))
  serve('GetLocationFilters2', 500, fields)
  const { page } = await openPage(1)
  await page.getByRole('button', { name: /Filters$/ }).click()
  for (const { hint } of fields)
    await expect.element(page.getByRole('dialog').getByText(hint)).toBeVisible()
})

test('who only passes through the attendees leaves the seats as they are', async () => {
  const { page, searches } = await openPage(2)
  const { profile, profileCfk } = useUserProfileStore()
  void profile.setKey(filterKey(2), { ...profileCfk(2), seatingCapacity: 5 })
  await page.getByRole('heading', { level: 1 }).getByRole('button').click()
  await page.getByRole('button', { name: /^Attendees/ }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Date and time' }).click()
  await expect.element(page.getByRole('dialog', { name: 'Date and time' })).toBeVisible()
  expect(profileCfk(2).seatingCapacity).toBe(5)
  expect(searches).toHaveLength(1)
})

test('where a tall screen still shows the end, the next places come by themselves', async () => {
  await browserPage.viewport(390, 3000)
  const { searches } = await openPage(1)
  await expect.poll(() => searches.at(-1)?.pagenumber).toBeGreaterThan(1)
  await browserPage.viewport(390, 844)
})

test('a failed search says so and can be tried again', async () => {
  const { page, places, server } = await openPage(2)
  server.fails = true
  useNewReservationStore().updateBookingFormContext({ forceNewBookingForm: true })
  const retry = page.getByRole('button', { name: 'Try again' })
  await expect.element(retry).toBeVisible()
  await expect.element(places.first()).not.toBeInTheDocument()

  server.fails = false
  await retry.click()
  await expect.element(places.first()).toBeVisible()
})

test('as a picker it leaves places to their cards, and the reservation’s own ones are free', async () => {
  const chosen: number[] = []
  const own = new ReservationOccurrence({
    id: 'r1',
    startdate: sunday,
    enddate: addDays(sunday, 1),
  })
  serve('ReservationsWS.svc/GetReservationTimesByLocationIds', ({ body }: AskedRequest) =>
    (body as { locationIds: number[] }).locationIds.map((locationid, index) => ({
      locationid,
      reservationid: index % 2 ? 'r1' : 'r2',
    })),
  )
  const card = ({ locationid }: CardPlace) =>
    h('h3', h('button', { onClick: () => chosen.push(locationid) }, locationid))
  const { page, places, searches } = await openPage(1, { reservation: own }, { card })
  await expect.element(page.getByRole('button', { name: /^Unavailable/ })).toBeVisible()
  await expect.poll(() => places.elements().length).toBeGreaterThan(4)
  await places.first().getByRole('button').click()
  expect(chosen).toHaveLength(1)
  expect(searches[0]?.appointmentdata.reservationId).toBe('r1')
  expect(page.getByRole('button', { name: 'Continue without a location' }).elements()).toEqual([])
})
