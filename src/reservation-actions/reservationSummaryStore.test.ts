import { beforeEach, expect, test, vi } from 'vitest'
import type { DemoServer } from '../../demo/server'
import { resetCaches } from '@/core/caches/cacheResets'
import { addDays } from '@/core/dates/calendar'
import {
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  PRIVACY_LEVELS,
  RECURRENCE_TYPES,
  RESERVATION_TYPE_FLAGS,
} from '@/core/codes'
import { convertDateToASPNET, toZoneWallClock } from '@/core/dates/dates'
import { saveReservation } from '@/core/endpoints/reservationChanges'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import { searchReservations } from '@/core/endpoints/reservations'
import { provideHost } from '@/core/host'
import { Attendee } from '@/core/records/people/attendee'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { delegateAuthHeader } from '@/core/server/transport'
import { serve, serveDemo, type AskedRequest } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useToastStore } from '@/ui/toasts/toastStore'
import { useAgendaStore } from '@/reservations/day/agendaStore'
import { useReservationSummaryStore } from './reservationSummaryStore'

const MINUTE = 60_000
const NEW_YORK = 'America/New_York'
/** A Wednesday morning, when the demo organisation has a room left. */
const now = Date.parse('2026-12-09T10:25:00Z')

let demo: DemoServer
beforeEach(async () => {
  vi.useFakeTimers({ now, toFake: ['Date'] })
  demo = await serveDemo()
  await signInAs('employee')
})

async function signInAs(name: string) {
  await signInToDemo(name)
  provideHost({ settings: useSettingsStore })
  await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
}

/** Books an hour that began `since` minutes ago, and returns it from the day's list. */
async function book({ since = 10, ...more }: Partial<ReservationOccurrence> & { since?: number }) {
  const timezone = Object.entries(useSettingsStore().tz_map).find(([, name]) => name === NEW_YORK)
  const start = Math.floor(Date.now() / MINUTE - since) * MINUTE
  const [startdate, enddate] = [start, start + 60 * MINUTE].map((instant) =>
    toZoneWallClock(new Date(instant), NEW_YORK),
  )
  const host = { userid: useUserStore().targetUserId, attendeetype: ATTENDEE_TYPE.HOST }
  const { id } = await saveReservation(
    buildSave6RequestWithTimezone(
      new ReservationOccurrence({
        attendees: [new Attendee(host)],
        locations: more.locations ?? [await freeRoom()],
        startdate,
        enddate,
        timezone: timezone?.[0],
        ...more,
      }),
    ),
  )
  return findListed(id)
}

async function findListed(id: string | number) {
  await useAgendaStore().loadReservationOccurrences()
  const found = useAgendaStore().getReservationById(String(id))
  if (!found) throw new Error('The reservation is not listed')
  return found
}

/** A room that nobody has around this hour. */
async function freeRoom() {
  const { view = [] } = await (
    await fetch('/webapi/reporting/getdata/locationfieldsettingandrestype', {
      headers: delegateAuthHeader(),
    })
  ).json()
  const rooms = [
    'Gatehouse',
    'Compass',
    'Rudder',
    'Beacon',
    'Crow’s Nest',
    'Pier 57',
    'Water Tower',
  ].map((name) => view.find((place: { n: string }) => place.n === name).id)
  const [from = '', to = ''] = [-15, 100].map((minutes) =>
    convertDateToASPNET(new Date(Date.now() + minutes * MINUTE), true),
  )
  const taken = await getLocationsAvailability(rooms, from, to, 'UTC')
  const free = rooms.find((id) => taken.every(({ locationid }) => locationid !== id))
  if (!free) throw new Error('All rooms are taken')
  return free
}

/** Stands in for the rules, which pass or don't. */
async function judge(action: Promise<unknown>, isPassed = true) {
  const summary = useReservationSummaryStore()
  await vi.waitFor(() => expect(summary.question ?? summary.isRunningRules).toBeTruthy())
  if (summary.question) summary.confirm()
  await vi.waitFor(() => expect(summary.isRunningRules).toBe(true))
  if (isPassed) summary.rulesSuccess()
  else summary.rulesFail()
  return action
}

function pass({ url, headers, body }: AskedRequest) {
  return demo.fetch(new Request(url, { method: 'POST', headers, body: JSON.stringify(body) }))
}

/** The server handles the request, but the response is lost. */
function loseAnswers(path: string) {
  return serve(path, async (asked: AskedRequest) => {
    await pass(asked)
    throw new TypeError('Failed to fetch')
  })
}

async function fail() {
  await vi.waitFor(() => expect(useReservationSummaryStore().showErrorModal).toBe(true))
  return useReservationSummaryStore()
}

test('actions wait for each other, and each is told', async () => {
  const summary = useReservationSummaryStore()
  const [first, second] = [await book({}), await book({ locations: [] })]
  const released = serve('svc/Release', {})
  const checkIn = summary.checkIn(first)
  const [release, acceptance] = [summary.release(second), summary.accept(second)]
  await vi.waitFor(() => expect(summary.isRunningRules).toBe(true))
  expect(released).toHaveLength(0)
  serve('AcceptInvitation', {})
  expect(await judge(checkIn)).toBe('done')
  expect(await Promise.all([release, acceptance])).toEqual(['done', 'done'])
  expect(released).toHaveLength(1)
  expect(summary.isLoadingState).toBe(false)
  expect(await findListed(first.id)).toMatchObject({ checkedinby: 1 })
  expect(useToastStore().toastsList.at(-1)?.message).toBe('You have accepted')

  // The next action dismisses that toast, so that its own message isn't queued behind it.
  serve('reservationoccurrence', 503)
  await expect(summary.edit(second)).rejects.toMatchObject({ status: 503 })
  expect(useToastStore().toastsList).toEqual([])
})

test('an action’s toast doesn’t come back after the next panel', async () => {
  const toast = useToastStore()
  await judge(useReservationSummaryStore().extend(await book({}), 15))
  expect(toast.activeMessage?.message).toBe('The reservation is extended')
  toast.notePress()
  const closePanel = toast.makeWay()
  closePanel()
  expect(toast.activeMessage).toBeUndefined()
})

test('what the rules refuse does not happen, nor with the next action', async () => {
  const summary = useReservationSummaryStore()
  const reservation = await book({})
  const [enrolled, approved] = [serve('enrol', {}), serve('approve', {})]
  expect(await judge(summary.enrol(reservation), false)).toBe('refused')
  await judge(summary.approve(reservation))
  expect([enrolled.length, approved.length]).toEqual([0, 1])
})

test('a failed deletion is tried again or given up, and the card stays as it was', async () => {
  const summary = useReservationSummaryStore()
  const reservation = await book({})
  const before = JSON.stringify(reservation)
  const asked = serve('svc/delete', 503)
  const deletion = judge(summary.delete(reservation))
  expect((await fail()).errorModalMessage).toBe('Status 503')
  // The date is sent in the reservation's time zone, not the device's.
  const date = toZoneWallClock(reservation.utcoccurrencedate ?? new Date(), NEW_YORK)
  expect(asked[0]?.body).toMatchObject({ occurrenceDate: convertDateToASPNET(date) })
  summary.retry()
  await vi.waitFor(() => expect(asked).toHaveLength(2))
  ;(await fail()).cancel()
  expect(await deletion).toBe('cancelled')
  expect(JSON.stringify(reservation)).toBe(before)
  expect(useToastStore().toastsList).toEqual([])
})

test('what was done is no failure when only the answer was lost, nor what the next try finds done', async () => {
  const summary = useReservationSummaryStore()
  const reservation = await book({})
  loseAnswers('CheckIn2')
  expect(await judge(summary.checkIn(reservation))).toBe('done')

  loseAnswers('svc/delete')
  const read = serve('loadreservationoccurrence', 503)
  const deletion = judge(summary.delete(reservation))
  expect((await fail()).errorModalTitle).toContain('It isn’t known yet')
  expect(read).toHaveLength(1)
  serve('loadreservationoccurrence', Response.json({ message: 'Gone' }, { status: 404 }))
  summary.retry()
  expect(await deletion).toBe('done')
})

test.each([
  ['accept', { responsetype: ATTENDEE_RESPONSE_TYPE.ACCEPTED }],
  ['decline', { responsetype: ATTENDEE_RESPONSE_TYPE.DECLINED }],
  ['confirmAttendance', { responsetype: ATTENDEE_RESPONSE_TYPE.CONFIRMED }],
  ['release', { terminated: true }],
  ['approve', { approved: true }],
  ['enrol', { attendeetype: ATTENDEE_TYPE.OPTIONAL }],
] as const)('a lost answer to “%s” is no failure when it is done', async (name, now) => {
  const summary = useReservationSummaryStore()
  const reservation = await book({})
  const own = { userid: useAuthkitStore().userid, ...now }
  serve('', ({ url }: AskedRequest) => {
    if (url.endsWith('loadreservationoccurrence')) return { ...now, attendees: [own] }
    throw new TypeError('Failed to fetch')
  })
  const action = summary[name](reservation)
  const isJudged = name === 'approve' || name === 'enrol'
  expect(await (isJudged ? judge(action) : action)).toBe('done')
})

test.each([
  ['delete', 'svc/Delete'],
  ['release', 'svc/Release'],
  ['checkOut', 'EndNow'],
] as const)('an empty answer to “%s” is success', async (name, path) => {
  const reservation = await book({})
  serve(path, undefined)
  const action = useReservationSummaryStore()[name](reservation)
  expect(await (name === 'delete' ? judge(action) : action)).toBe('done')
})

test.each([
  ['delete', 'is marked as deleted', { deleted: true }],
  ['checkOut', 'ends earlier', { enddate: '2026-12-09T05:25:00' }],
  ['release', 'has no places any more', { locations: [] }],
] as const)('after a lost answer, “%s” is done when it %s', async (name, _, change) => {
  const reservation = await book({})
  serve('', async (asked: AskedRequest) =>
    asked.url.endsWith('loadreservationoccurrence')
      ? { ...(await (await pass(asked)).json()), ...change }
      : 504,
  )
  const action = useReservationSummaryStore()[name](reservation)
  expect(await (name === 'delete' ? judge(action) : action)).toBe('done')
})

test('a lost answer with nothing to be seen of the change is not known, and no failure', async () => {
  const reservation = await book({})
  serve('svc/Release', 504)
  void useReservationSummaryStore().release(reservation)
  expect((await fail()).errorModalTitle).toContain('It isn’t known yet')
})

test.each(['extend', 'move'] as const)('“%s” never sends a masked record back', async (name) => {
  const listed = await book({ subject: 'Appraisal', privacy: PRIVACY_LEVELS.ME_ONLY })
  await signInAs('scheduler')
  const saves = serve('Save6', pass)
  const end = new Date(Number(listed.utcenddate) + 15 * MINUTE)
  void useReservationSummaryStore().act(name, listed, { minutes: 15, change: { end } })
  const summary = await fail()
  expect(summary.errorModalMessage).toContain('is private')
  expect(summary.errorModalEnableRetry).toBe(false)
  expect(saves).toEqual([])
})

test('more time for one date leaves its series alone, also when it comes with the series’ type', async () => {
  const listed = await book({})
  serve('loadreservationoccurrence', async (asked: AskedRequest) => ({
    ...(await (await pass(asked)).json()),
    reservationrecurrence: { recurrencetype: RECURRENCE_TYPES.WEEKLY },
  }))
  const saves = serve('Save6', undefined)
  expect(await judge(useReservationSummaryStore().extend(listed, 15))).toBe('done')
  expect(saves[0]?.body).toMatchObject({ recurrencetype: RECURRENCE_TYPES.OCCURRENCE })
})

test('a logout ends what was under way and what waited', async () => {
  const summary = useReservationSummaryStore()
  const reservation = await book({})
  const released = serve('svc/Release', {})
  const actions = [summary.checkIn(reservation), summary.release(reservation)]
  await vi.waitFor(() => expect(summary.isRunningRules).toBe(true))
  resetCaches(['reservation-summary'])
  expect(await Promise.all(actions)).toEqual(['cancelled', 'cancelled'])
  expect(released).toHaveLength(0)
  expect(summary.request).toBeUndefined()
  expect(summary.isRunningRules).toBe(false)
})

test('more time moves only the end, by the clocks of the place and with what colleagues changed', async () => {
  const summary = useReservationSummaryStore()
  const listed = await book({ subject: 'Before' })
  const { utcstartdate, utcenddate } = listed
  const stale = new ReservationOccurrence({ ...listed, subject: 'Stale' })
  expect(await judge(summary.extend(stale, 30))).toBe('done')
  const after = await findListed(listed.id)
  expect(after.subject).toBe('Before')
  expect(after.utcstartdate).toEqual(utcstartdate)
  expect(Number(after.utcenddate) - Number(utcenddate)).toBe(30 * MINUTE)

  // Only the answers get lost, and the list shows the new end before the next try.
  loseAnswers('Save6')
  serve('loadreservationoccurrence', pass, 503, pass)
  const extension = judge(summary.extend(after, 15))
  await fail()
  const end = (await findListed(listed.id)).utcenddate
  expect(Number(end) - Number(utcenddate)).toBe(45 * MINUTE)
  summary.retry()
  expect(await extension).toBe('done')
  expect((await findListed(listed.id)).utcenddate).toEqual(end)
})

test('a moved reservation keeps its other places and what colleagues changed', async () => {
  const summary = useReservationSummaryStore()
  const from = await freeRoom()
  const listed = await book({ subject: 'Before', locations: [from], since: -60 })
  const to = await freeRoom()
  const later = (date: Date | null, minutes: number) => new Date(Number(date) + minutes * MINUTE)
  const [start, end] = [listed.utcstartdate, listed.utcenddate].map((date) => later(date, 30))
  const move = (change: object) =>
    summary.act('move', new ReservationOccurrence({ ...listed, subject: 'Stale' }), { change })

  expect(await judge(move({ start, end, places: { from, to } }))).toBe('done')
  const moved = await findListed(listed.id)
  expect(moved).toMatchObject({ subject: 'Before', locations: [to] })
  expect([moved.utcstartdate, moved.utcenddate]).toEqual([start, end])

  // The move counts as done even if the response is lost.
  loseAnswers('Save6')
  expect(await judge(move({ end: later(end ?? null, 15) }))).toBe('done')
  const stretched = await findListed(listed.id)
  expect([stretched.utcstartdate, stretched.utcenddate]).toEqual([start, later(end ?? null, 15)])
  expect(summary.waysTo('move', stretched)).toEqual([])
})

test('a permanent place is given back for a day, another reservation as a whole', async () => {
  const summary = useReservationSummaryStore()
  const [holidays, releases] = [serve('CreateHoliday', {}), serve('svc/Release', {})]
  const startdate = new Date(2026, 5, 10, 23, 30)
  const place = new ReservationOccurrence({
    ...(await book({})),
    attendees: [new Attendee({ userid: 1 })],
    locations: [4, 5],
    startdate,
    reservationtype: RESERVATION_TYPE_FLAGS.PERMANENT,
  })
  expect(await summary.release(place)).toBe('done')
  expect(holidays[0]?.body).toMatchObject({
    startDate: `/Date(${Date.UTC(2026, 5, 10, 23, 30)})/`,
    endDate: `/Date(${Date.UTC(2026, 5, 11)})/`,
    userid: 1,
    locationid: 4,
  })
  place.reservationtype |= RESERVATION_TYPE_FLAGS.RESERVATION
  await summary.release(place)
  expect([holidays.length, releases.length]).toEqual([1, 1])
})

test('whoever joins an open meeting takes part, and can then confirm it', async () => {
  await signInAs('scheduler')
  const summary = useReservationSummaryStore()
  const [found] = await searchReservations({
    from: addDays(new Date(), -1),
    range: 3,
    searchcriteria: 'First aid refresher',
    searchmyreservations: false,
  })
  if (!found) throw new Error('The open meeting is not there')
  expect(summary.reservationMainCTA(found).type).toBe('ENROL')
  expect(summary.cardInlineCTA(found).type).not.toBe('ENROL')
  expect(await judge(summary.enrol(found))).toBe('done')

  const joined = await findListed(found.id)
  expect(summary.cardInlineCTA(joined).type).toBe('CONFIRM_ATTENDANCE')
  expect(await summary.confirmAttendance(joined)).toBe('done')
  expect(summary.waysTo('confirmAttendance', await findListed(found.id))).toEqual([])
})

test('only web pages are opened, and they can’t reach back', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const meeting = new ReservationOccurrence()
  for (const url of ['javascript:alert(1)', 'data:text/html,x', 'https://meet.example/7'])
    useReservationSummaryStore().joinOnlineMeeting(meeting, url)
  expect(open.mock.calls).toEqual([['https://meet.example/7', '_blank', 'noopener']])
  open.mockRestore()
})
