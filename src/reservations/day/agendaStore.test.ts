/*
 * Loads the agenda store from prepared answers and checks the lists, flags and opened reservation
 * that result. Before each test the demo user signs in, users and settings load, and the selected
 * day and the clock are both put on 14 January 2026, the clock at 10:00. A test lays out its
 * answers before it loads: one per request, in order, with a status such as 503 for a failure.
 * Moving the clock or the selected date afterwards leads to another section, a second read for
 * today or an outdated load.
 */
import { beforeEach, expect, test } from 'vitest'
import { addDays } from '@/core/dates/calendar'
import { ATTENDEE_RESPONSE_TYPE, ATTENDEE_TYPE, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import type { ReservationRecord } from '@/core/records/reservations/reservation'
import { serve, serveDemo, type AskedRequest } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useAgendaStore } from './agendaStore'
import { useHeaderDateManagerStore } from './headerDateManagerStore'
import { reservationName } from '../reservationName'

const OCCURRENCES = 'loadreservationoccurrences'
const { HOST, REQUIRED } = ATTENDEE_TYPE
const { OPEN, PERMANENT } = RESERVATION_TYPE_FLAGS
const day = new Date(2026, 0, 14)
/** The id of the signed-in demo user. */
const ME = 1

/** "09:30" on the day, as an instant. */
function at(time: string, date = day) {
  // `setHours` changes the date it is called on, so it works on a copy; otherwise the shared `day`
  // would lose its midnight.
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return new Date(new Date(date).setHours(hours, minutes))
}

type Row = ReservationRecord<string>

/**
 * With two attendees and user 2 as host, a plain row is never taken for the user's own desk.
 * `more` comes last and replaces whole fields, but `occurrencedate` keeps following `from` unless
 * it is overridden too.
 */
function row(id: string, from: string, to: string, more: Partial<Row> = {}): Row {
  const startdate = at(from).toISOString()
  return {
    id,
    subject: id,
    startdate,
    enddate: at(to).toISOString(),
    occurrencedate: startdate,
    attendees: [
      { userid: 2, attendeetype: HOST },
      { userid: ME, attendeetype: REQUIRED },
    ],
    ...more,
  }
}

const ids = (list: readonly { id: string }[]) => list.map(({ id }) => id)

/** The id of a desk, which counts as a personal place. */
let desk: number

beforeEach(async () => {
  // These hours bound the sections: a start before 08:00 goes to `before`, and one at 18:00 or
  // later goes to `after`.
  serve('usermobilesettings', { view: [{ startofday: '08:00:00', endofday: '18:00:00' }] })
  await serveDemo()
  await signInToDemo()
  await useUserStore().loadUsers()
  await useSettingsStore().initSettings()
  useHeaderDateManagerStore().setDate(day)
  setClock('10:00')
  const places = await useLocationFiltersStore().getLocationHierarchy()
  desk = places.find(({ name }) => name === '4.112')?.id ?? 0
})

function setClock(time: string, date = day) {
  useServerClockStore().setTimerNow(at(time, date))
}

test('a day is sorted into what the home screen tells apart', async () => {
  const own = { attendees: [{ userid: ME, attendeetype: HOST }], locations: [desk] }
  const declined = {
    userid: ME,
    attendeetype: REQUIRED,
    newestresponsetype: ATTENDEE_RESPONSE_TYPE.DECLINED,
  }
  // At 10:00, "next" is due because its 15 minutes of preparation began at 09:55. "early" is
  // listed under `before` yet is the active meeting, since it runs until 10:30 and sorts ahead of
  // "running". The OPEN flag keeps "open desk" out of the personal reservations although it has
  // the same place and sole host as "desk". "cleaned" ended at 23:30 the evening before, and its
  // 60 minutes of cleaning reach 00:30 on this day.
  serve(OCCURRENCES, [
    row('late', '18:00', '19:00'),
    row('next', '10:10', '11:00', { custompreparationtime: 15 }),
    row('running', '09:30', '10:30'),
    row('early', '07:00', '10:30'),
    row('over', '08:30', '09:00'),
    row('desk', '08:30', '17:00', own),
    row('open desk', '11:00', '12:00', { ...own, reservationtype: OPEN }),
    row('parking', '08:30', '17:00', { reservationtype: PERMANENT }),
    row('free', '12:00', '13:00', { showtimeasfree: true }),
    row('declined', '12:00', '13:00', { attendees: [declined] }),
    row('cleaned', '08:30', '09:00', {
      startdate: at('20:00', addDays(day, -1)).toISOString(),
      enddate: at('23:30', addDays(day, -1)).toISOString(),
      customcleanuptime: 60,
    }),
  ])
  const agenda = useAgendaStore()
  await agenda.loadReservationOccurrences()
  // The load doesn't wait for the places. Until the desk is cached, a one-person reservation is
  // assumed to be personal, so without this wait "desk" would be sorted by that assumption and not
  // by its resource types.
  await expect.poll(() => agenda.getCachedLocationInfo(desk)).toBeTruthy()

  expect({
    previous: ids(agenda.previousReservations),
    before: ids(agenda.beforeStartTimeReservations),
    current: ids(agenda.currentReservations),
    ongoing: ids(agenda.ongoingReservations),
    upcoming: ids(agenda.upComingReservations),
    after: ids(agenda.afterEndTimeReservations),
    active: agenda.fixedActiveReservation?.id,
    next: agenda.fixedNextReservation?.id,
  }).toEqual({
    previous: ['over'],
    before: ['early'],
    current: ['running'],
    ongoing: ['parking', 'desk', 'free'],
    upcoming: ['next', 'open desk'],
    after: ['late'],
    active: 'early',
    next: 'next',
  })
  const parking = agenda.getReservationById('parking')
  expect([parking?.startdate, parking?.utcstartdate]).toEqual([day, day])
  expect(ids(agenda.getAllReservations())).not.toContain('cleaned')

  // The sections follow the clock without another load. At 10:10 "next" has started, so it is no
  // longer the next meeting and moves from `upcoming` to `current`.
  setClock('10:10')
  expect(agenda.fixedNextReservation).toBeUndefined()
  expect(ids(agenda.currentReservations)).toEqual(['running', 'next'])
})

test('what has no subject is named after its place, or by its number where nobody knows that', async () => {
  const [known, unknown] = [
    row('7', '10:00', '11:00', { subject: '', locations: [desk] }),
    row('8', '10:00', '11:00', { subject: '', locations: [999_999] }),
  ]
  serve(OCCURRENCES, [known, unknown])
  const agenda = useAgendaStore()
  await agenda.loadReservationOccurrences()
  // Polling is needed because the place that supplies the first name loads in the background after
  // the list is there.
  await expect.poll(() => agenda.getAllReservations().map(reservationName)).toEqual(['4.112', '8'])
})

test('with another day selected, today is read as well, and the bars keep to it', async () => {
  const tomorrow = addDays(day, 1)
  const meeting = {
    startdate: at('09:00', tomorrow).toISOString(),
    enddate: at('10:00', tomorrow).toISOString(),
  }
  const requests = serve(
    OCCURRENCES,
    [row('tomorrow', '09:00', '10:00', meeting)],
    [row('running', '09:30', '10:30')],
  )
  useHeaderDateManagerStore().setDate(tomorrow)
  const agenda = useAgendaStore()
  await agenda.loadReservationOccurrences()
  // The selected day has to be asked for first, because its list shouldn't wait for today's.
  expect(requests.map(({ body }) => (body as { date: string }).date)).toEqual(
    [tomorrow, day].map((date) => date.toISOString()),
  )
  // "running" belongs to today, so it must not appear in the selected day's sections, while the
  // active meeting is still looked up in today's list.
  expect(ids(agenda.upComingReservations)).toEqual(['tomorrow'])
  expect(agenda.fixedActiveReservation?.id).toBe('running')
})

test('what has moved takes its new place, and the records stay the same', async () => {
  const [first, second, gone] = [
    row('first', '09:00', '10:00'),
    row('second', '11:00', '12:00'),
    row('gone', '13:00', '14:00'),
  ]
  const moved = { startdate: at('12:30').toISOString(), enddate: at('13:00').toISOString() }
  // The second answer leaves out "gone" and moves "first" from 09:00 to 12:30, behind "second".
  // Its `occurrencedate` stays at 09:00, so the list key still matches and the existing record is
  // updated.
  serve(OCCURRENCES, [first, second, gone], [{ ...first, ...moved }, second])
  const agenda = useAgendaStore()
  const list = await agenda.loadReservationOccurrences()
  const [record] = list
  // The opened reservation is looked up again after each merge. As "gone" is no longer listed, a
  // blank occurrence takes its place.
  agenda.setOpenedReservation(agenda.getReservationById('gone'))

  await agenda.loadReservationOccurrences()
  expect(ids(list)).toEqual(['second', 'first'])
  // `toBe` compares identity: the object from the first load must have been updated in place,
  // since only then do unchanged reservations avoid a new render.
  expect(list[1]).toBe(record)
  expect(record?.startdate).toEqual(at('12:30'))
  expect(agenda.getPrevReservation(list[1]).id).toBe('second')
  expect(agenda.openedReservation.id).toBe('')
})

test('a late answer for a day, or for another person, changes nothing', async () => {
  let answerLate = (_rows: Row[]) => {}
  // The executor runs at once, so `answerLate` already holds the real `resolve` when the first
  // request is made.
  const late = new Promise<Row[]>((resolve) => (answerLate = resolve))
  serve(OCCURRENCES, ({ body }: AskedRequest) =>
    (body as { date: string }).date === day.toISOString() ? late : [],
  )
  const agenda = useAgendaStore()
  const former = agenda.loadReservationOccurrences()
  const tomorrow = addDays(day, 1)
  useHeaderDateManagerStore().setDate(tomorrow)
  // With the clock on tomorrow as well, the selected day is today, and the second load makes just
  // one request.
  setClock('10:00', tomorrow)
  await agenda.loadReservationOccurrences()
  // The first load is still pending here, but only the latest load may switch the flag off.
  expect(agenda.isLoading).toBe(false)
  answerLate([row('late', '09:00', '10:00')])
  await former
  expect(agenda.hasNoReservation).toBe(true)
  expect(agenda.shownDate).toEqual(tomorrow)

  useHeaderDateManagerStore().setDate(day)
  const next = agenda.loadReservationOccurrences()
  // The reset changes the target user while the load is under way. The store's watcher clears
  // `shownDate` at once, and the answer is then dropped because it was requested for the former
  // user.
  useUserStore().resetCache()
  await next
  expect(agenda.hasNoReservation).toBe(true)
  expect(agenda.shownDate).toBeUndefined()
})

test('after a failure the list stays, and nothing loads any more', async () => {
  serve(OCCURRENCES, [row('first', '09:00', '10:00')], 503)
  const agenda = useAgendaStore()
  await agenda.loadReservationOccurrences()
  const failing = agenda.loadReservationOccurrences()
  // The flag is set before the load first waits, so it can be read without awaiting anything.
  expect(agenda.isLoading).toBe(true)
  await expect(failing).rejects.toBeDefined()
  expect(agenda.isLoading).toBe(false)
  expect(ids(agenda.getAllReservations())).toEqual(['first'])
})

test('a day asked for ahead serves the first load, unless it failed or another day is wanted', async () => {
  const agenda = useAgendaStore()
  // The answers in order: the first read ahead, the plain second load, a read ahead that fails,
  // and the retry that the load then makes itself.
  const asked = serve(OCCURRENCES, [row('ahead', '09:00', '10:00')], [], 503, [])
  agenda.readAhead()
  expect(ids(await agenda.loadReservationOccurrences())).toEqual(['ahead'])
  expect(asked).toHaveLength(1)
  expect(ids(await agenda.loadReservationOccurrences())).toEqual([])

  agenda.readAhead()
  await agenda.loadReservationOccurrences()
  // Two requests came before, then the failed read ahead and its retry make four.
  expect(asked).toHaveLength(4)

  agenda.readAhead()
  useHeaderDateManagerStore().setDate(addDays(day, 1))
  await agenda.loadReservationOccurrences()
  // The read ahead for the former day is discarded. The load asks for the selected day and then
  // for today, which makes the selected day the last request but one.
  expect(asked.at(-2)?.body).toMatchObject({ date: addDays(day, 1).toISOString() })
})
