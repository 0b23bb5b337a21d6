/*
 * Exercises the demo server's reservation endpoints through signed-in test clients and checks what
 * comes back. A fresh server and two clients are made before each test under a clock that stands
 * still, so no booking carries over from one test to the next. Most tests book through one helper,
 * which puts the given hours on an otherwise empty Sunday, and then read the status, the message
 * or the list of occurrences. Hours given to that helper are clock times of the place, while the
 * occurrence lists are in UTC: in June, 10 in London is listed as 09:00Z.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MIN_DATE } from '@/core/codes'
import { DAY, HOUR, toWire } from '../dates'
import type { Fields } from '../endpoint'
import { createDemoServer, type DemoServer } from '../server'
import { origin, signIn } from '../testClient'
import { NEW_YORK } from '../zones'

type Client = Awaited<ReturnType<typeof signIn>>

/** Wednesday, five past ten in London. */
const now = Date.parse('2026-06-10T09:05:00Z')
/** A Sunday, when nothing else is booked. */
const sunday = Date.parse('2026-06-21T00:00:00Z')

let server: DemoServer
let employee: Client
let scheduler: Client

// The clock is set before the server is made, so that whatever the server works out from the
// current time starts from `now`. Only `Date` is faked: real timers keep running, and awaited
// requests can finish.
beforeEach(async () => {
  vi.useFakeTimers({ now, toFake: ['Date'] })
  server = createDemoServer()
  employee = await signIn(server, 'employee')
  scheduler = await signIn(server, 'scheduler')
})

// Gives the real `Date` back, so that the frozen clock doesn't leak out of a test that has moved
// it.
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Looks the name up in the list of places that this client receives. A name that is not listed
 * throws here, so a misspelt place can't pass for a refused booking.
 */
async function placeId(client: Client, name: string) {
  const { body } = await client.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const id = body
    .records('view')
    .find((row) => row.text('n') === name)
    ?.number('id')
  if (!id) throw new Error(`No place is named ${name}`)
  return id
}

/** Books a place from one hour to another, in London time by default. */
async function book(client: Client, name: string, from: number, to: number, more: object = {}) {
  // `more` is spread last and so replaces any of the values above it: tests pass their own places,
  // dates or zone this way. The name is still looked up first and has to exist even when
  // `locations` is replaced. Fractions of an hour work too: 11.25 is a quarter past eleven.
  return client.post('Services/ReservationsWS.svc/Save6', {
    locations: [await placeId(client, name)],
    startDate: toWire(sunday + from * HOUR),
    endDate: toWire(sunday + to * HOUR),
    hosts: [client.id],
    ...more,
  })
}

/**
 * Lists the client's own occurrences for `range` days and keeps those of one reservation. The
 * default of 300 days reaches from June into the next April, past the end of summer time. Ids in
 * the list are strings, hence the conversion.
 */
async function occurrencesOf(client: Client, id: number, from = sunday, range = 300) {
  const { answer } = await client.post('webapi/reservations/loadreservationoccurrences', {
    date: new Date(from).toISOString(),
    range,
    timezone: 'UTC',
    showonlymyreservations: true,
  })
  // Fails with a clear message when the server answers with something else, such as an error,
  // instead of a list.
  if (!Array.isArray(answer)) throw new Error('No list')
  return answer.filter((occurrence: { id: string }) => occurrence.id === String(id))
}

test('a place is held from its preparation to the end of its clean-up', async () => {
  expect((await book(employee, 'Conference Hall West', 10, 11)).status).toBe(200)
  // The hall needs a quarter of an hour before and after each use.
  const tooEarly = await book(scheduler, 'Conference Hall West', 11.25, 12)
  // Starting at 11:15 means preparing from 11:00, while the first booking holds the hall until
  // 11:15.
  expect(tooEarly.status).toBe(409)
  expect(tooEarly.body.text('message')).toBe(
    'Conference Hall West is taken from 09:45 to 11:15 on Sunday 21 June. Please choose another place or time.',
  )
  // Preparation now starts at 11:15, the moment the clean-up ends. Periods that only touch don't
  // conflict.
  expect((await book(scheduler, 'Conference Hall West', 11.5, 12)).status).toBe(200)
})

test('rooms that are joined can’t be used apart', async () => {
  expect((await book(employee, 'Conference Hall', 10, 12)).status).toBe(200)
  // East is part of the hall that was booked as a whole, so it is refused although nobody booked
  // it by its own name. The Gatehouse at the same hours shows that the time alone is not the
  // reason.
  expect((await book(scheduler, 'Conference Hall East', 10, 12)).status).toBe(409)
  expect((await book(scheduler, 'Gatehouse', 10, 12)).status).toBe(200)
})

test('a place is free in a search exactly when it can be booked', async () => {
  expect((await book(scheduler, 'Conference Hall West', 10, 11)).status).toBe(200)
  const names = ['Conference Hall West', 'Conference Hall East', 'Conference Hall']
  // Returns the free places in the order of `names`, so that the expectations don't depend on how
  // the server sorts its results.
  const free = async (from: number, to: number) => {
    const { body } = await employee.post('Services/LocationsWS.svc/SearchLocations6', {
      search: 'conference hall',
      from: toWire(sunday + from * HOUR),
      to: toWire(sunday + to * HOUR),
    })
    const found = body.records('Locations').map((place) => place.text('name'))
    return names.filter((name) => found.includes(name))
  }
  // West is booked itself, and the whole hall is blocked because West belongs to it.
  expect(await free(10, 11)).toEqual(['Conference Hall East'])
  // Too soon for the rooms to be cleaned and prepared.
  expect(await free(11.25, 12)).toEqual(['Conference Hall East'])
  // The whole hall comes back later than West: it is still missing at 11:30 and is free at 11:45.
  expect(await free(11.5, 12)).toEqual(names.slice(0, 2))
  expect(await free(11.75, 13)).toEqual(names)
  // Both pairs were reported as free above, so booking them has to succeed.
  for (const [name, from] of [
    ['Conference Hall East', 10],
    ['Conference Hall West', 11.5],
  ] as const) {
    expect((await book(employee, name, from, from + 0.5)).status).toBe(200)
  }
})

test('a search can be leafed through while others book', async () => {
  // Asks for three places a page at a fixed hour and keeps only what the checks compare. `more`
  // adds the search id, the page and the filters to ignore.
  const search = async (more: object) => {
    const { body } = await employee.post('Services/LocationsWS.svc/QueryLocationInfo', {
      formid: 2,
      pagesize: 3,
      appointmentdata: {
        startDate: toWire(sunday + 10 * HOUR),
        endDate: toWire(sunday + 11 * HOUR),
      },
      ...more,
    })
    const ids = body.records('locations').map((row) => row.number('locationid'))
    const filters = body.records('calculatedfilters').map((filter) => filter.text('name'))
    return { searchid: body.text('searchid'), ids, filters, all: body.number('totallocationcount') }
  }
  const { searchid, ids, filters, all } = await search({})
  expect(filters).toEqual(['locationfilter'])
  // `ids` replaces Compass, so all three places of the first page are taken before the second page
  // is read.
  await book(scheduler, 'Compass', 10, 11, { locations: ids })
  const next = { searchid, pagenumber: 1, ignoredcalculatedfilters: filters }
  const second = await search(next)
  // The id, the filters and the total stay as they were, although three places have been booked
  // since. Recounting on each page would shift the pages and skip or repeat places.
  expect(second).toMatchObject({ searchid, filters, all })
  expect(second.ids).toHaveLength(3)
  expect(ids.filter((id) => second.ids.includes(id))).toEqual([])
  // An unknown search id starts a new search.
  const anew = await search({ ...next, searchid: 'forgotten' })
  expect(anew.searchid).not.toBe('forgotten')
  // The new search also disregards the page number that came with the unknown id: it returns the
  // same places as a search that names no page.
  expect(anew.ids).toEqual((await search({ ignoredcalculatedfilters: filters })).ids)
})

test('what makes no sense or is not for everybody is refused', async () => {
  const admin = await signIn(server, 'admin')
  // The admin only looks up the office's id here. It is the employee who tries to book it below.
  const office = await placeId(admin, 'Office 2.01')
  // Each booking breaks one rule, in the order of the messages below. The second one replaces the
  // start as well as the end, so that the end still follows the start and only the past is left to
  // complain about.
  const answers = [
    await book(employee, 'Compass', 12, 12),
    await book(employee, 'Compass', 12, 13, { startDate: toWire(0), endDate: toWire(now - DAY) }),
    await book(employee, 'Compass', 12, 13, { locations: [4711] }),
    await book(employee, 'Compass', 12, 13, { locations: [office] }),
    await book(employee, 'Compass', 12, 13, { requiredAttendees: [4711] }),
  ]
  expect(answers.map(({ body }) => body.text('message'))).toEqual([
    'The end has to be later than the start.',
    'This time is over already.',
    'One of these places doesn’t exist.',
    'You can’t book Office 2.01. Please choose another place.',
    'One of these people is not known here.',
  ])
})

test('only schedulers change what others have booked', async () => {
  const mine = (await book(employee, 'Compass', 10, 11)).body.number('id')
  const theirs = (await book(scheduler, 'Compass', 14, 15)).body.number('id')
  // With a `reservationId` the same request changes a reservation instead of adding one.
  expect((await book(employee, 'Compass', 14, 16, { reservationId: theirs })).status).toBe(403)
  // The new time, 10 to 12, covers the old one, 10 to 11. A reservation doesn't conflict with
  // itself.
  expect((await book(scheduler, 'Compass', 10, 12, { reservationId: mine })).status).toBe(200)
})

/**
 * Every Sunday, with no end given. Tests that need an end replace `range` and add `endafter`.
 */
const weekly = { recurrencetype: 2, frequency: 1, repeatonsunday: true, range: 0 }

test('a series keeps its time of day when the clocks change', async () => {
  const { body } = await book(employee, 'Compass', 10, 11, weekly)
  const starts = (await occurrencesOf(employee, body.number('id'))).map(
    ({ startdate }) => startdate,
  )
  // Ten o'clock in London is 09:00Z in summer time and 10:00Z from 25 October, the day on which
  // the clocks go back.
  expect(starts).toContain('2026-10-18T09:00:00.000Z')
  expect(starts).toContain('2026-10-25T10:00:00.000Z')
})

test('one occurrence is moved or left out, and the series remembers it', async () => {
  const { body } = await book(employee, 'Compass', 10, 11, { ...weekly, subject: 'Choir' })
  const reservationId = body.number('id')
  // The original start identifies an occurrence, and goes on doing so after the occurrence has
  // moved.
  const second = toWire(sunday + 7 * DAY + 10 * HOUR)
  // The two zeros are placeholders, as `more` brings its own start and end. Together with
  // `occurrenceDate` this changes the second Sunday only.
  const moved = await book(employee, 'Compass', 0, 0, {
    reservationId,
    occurrenceDate: second,
    recurrencetype: 5,
    startDate: toWire(sunday + 7 * DAY + 15 * HOUR),
    endDate: toWire(sunday + 7 * DAY + 16 * HOUR),
    subject: 'Choir, later',
  })
  expect(moved.status).toBe(200)
  const third = toWire(sunday + 14 * DAY + 10 * HOUR)
  // With a date, only that occurrence goes; the series stays.
  await employee.post('Services/ReservationsWS.svc/Delete', {
    reservationId,
    occurrenceDate: third,
  })

  // Four Sundays fall within 28 days, from 21 June to 12 July. The one on 5 July is left out, and
  // 28 June shows its new time, 15:00 in London.
  const found = await occurrencesOf(employee, reservationId, sunday, 28)
  expect(found.map(({ startdate, subject }) => [startdate, subject])).toEqual([
    ['2026-06-21T09:00:00.000Z', 'Choir'],
    ['2026-06-28T14:00:00.000Z', 'Choir, later'],
    ['2026-07-12T09:00:00.000Z', 'Choir'],
  ])
  // `MIN_DATE` in place of an occurrence's date asks for the series as a whole, including its
  // exceptions.
  const whole = await employee.post('webapi/reservations/loadreservationoccurrence', {
    reservationid: reservationId,
    occurrencedate: MIN_DATE,
    timezone: 'UTC',
  })
  const changes = whole.body
    .records('exceptions')
    .map((each: Fields) => [each.text('occurrenceDate'), each.flag('skip')])
  // Both exceptions are listed under their original start, also the moved one. `skip` tells a
  // left-out occurrence from a changed one.
  expect(changes).toEqual([
    [second, false],
    [third, true],
  ])
})

test('a series can be read, listed, described and saved again as it is', async () => {
  const { body } = await book(employee, 'Compass', 10, 11, { ...weekly, range: 1, endafter: 4 })
  const reservationId = body.text('id')
  // The wire time of an hour on the Sunday that lies `week` weeks after the first.
  const on = (week: number, hour: number) => toWire(sunday + week * 7 * DAY + hour * HOUR)
  const post = (name: string, more: object) =>
    employee.post(`Services/ReservationsWS.svc/${name}`, { reservationId, ...more })
  await post('Delete', { occurrenceDate: on(0, 10) })
  // Move the second occurrence so that it is longer and overlaps the third.
  const moved = { startDate: on(2, 9), endDate: on(2, 12), recurrencetype: 5 }
  const compass = [await placeId(employee, 'Compass')]
  const saved = await post('Save6', { occurrenceDate: on(1, 10), locations: compass, ...moved })
  expect(saved.status).toBe(200)

  const whole = await employee.post('webapi/reservations/loadreservationoccurrence', {
    reservationid: reservationId,
    occurrencedate: MIN_DATE,
    timezone: 'UTC',
  })
  // The series still starts on 21 June, although its first occurrence has been deleted.
  expect(whole.body.text('startdate')).toBe('2026-06-21T09:00:00.000Z')
  // Puts what the server returned back into the form that saving takes. Nothing is corrected on
  // the way, because the test is that reading and saving fit together.
  const series = {
    ...Object(whole.body.raw('reservationrecurrence')),
    locations: compass,
    startDate: on(0, 10),
    endDate: on(0, 11),
    exceptions: whole.body.raw('exceptions'),
  }
  const listed = await post('GetReccurrenceInstances', series)
  // Left-out occurrences are listed too, marked with `skip`, so there are four entries for
  // `endafter: 4`. Each keeps its original date next to its current start.
  const expected = [
    { occurrenceDate: on(0, 10), startDate: on(0, 10), skip: true },
    { occurrenceDate: on(1, 10), startDate: on(2, 9), skip: false },
    { occurrenceDate: on(2, 10), startDate: on(2, 10), skip: false },
    { occurrenceDate: on(3, 10), startDate: on(3, 10), skip: false },
  ]
  const times = { custompreparationtime: 0, customcleanuptime: 0 }
  expect(listed.answer).toMatchObject(expected.map((instance) => ({ ...instance, ...times })))
  expect((await post('CheckConflicts', series)).answer).toEqual([])
  expect((await post('Save6', series)).status).toBe(200)
  // Saving what was read changes nothing: no exception is lost, doubled or applied a second time.
  expect((await post('GetReccurrenceInstances', series)).answer).toEqual(listed.answer)

  // Without a date it returns the series, with the times of its first occurrence.
  const { body: first } = await post('GetOccurrence2', { occurrenceDate: toWire(0) })
  expect(first.record('occurrence').text('startDate')).toBe(on(0, 10))
  expect(first.record('recurrence').number('recurrencetype')).toBe(2)
  expect((await post('GetRecurrenceSummary', series)).answer).toEqual({
    start: on(0, 10),
    description: 'Every week on Sunday',
    endby: null,
    endafter: 4,
  })
})

test('the empty date in any form means the whole series', async () => {
  // The epoch and `MIN_DATE` in wire form, and `MIN_DATE` as it is. Each turn books the same hours
  // again, which the turn before has freed by deleting its whole series.
  for (const occurrenceDate of [toWire(0), toWire(Date.parse(MIN_DATE)), MIN_DATE]) {
    const { body } = await book(employee, 'Compass', 10, 11, weekly)
    const reservationId = body.text('id')
    await employee.post('Services/ReservationsWS.svc/Delete', { reservationId, occurrenceDate })
    expect(await occurrencesOf(employee, body.number('id'))).toEqual([])
  }
})

test('a time in New York is taken from the clocks of New York', async () => {
  const { body } = await book(employee, 'Pier 57', 9, 10, { timezone: NEW_YORK })
  const [occurrence] = await occurrencesOf(employee, body.number('id'))
  // New York is four hours behind UTC in June, so 9 o'clock there is 13:00Z.
  expect(occurrence.startdate).toBe('2026-06-21T13:00:00.000Z')
})

test('a colleague’s change is told with the next pull, and nobody else’s', async () => {
  // Asks whether any reservation that concerns this client has changed since the present moment of
  // the faked clock.
  const pull = async (client: Client) => {
    const { body } = await client.post('Listener/MobileWS.svc/Pull', {
      fromdate: toWire(Date.now()),
      range: 20,
    })
    return body.flag('reservations')
  }
  // The clock stands still unless it is set, and a change made at the very moment of `fromdate`
  // counts. Without this step, what was booked while the server was being made could count as new.
  vi.setSystemTime(now + 1000)
  expect(await pull(employee)).toBe(false)
  await book(scheduler, 'Compass', 10, 11)
  // The scheduler hosts the booking and hears of it, while the employee has no part in it.
  expect([await pull(employee), await pull(scheduler)]).toEqual([false, true])
  vi.setSystemTime(now + 2000)
  await book(scheduler, 'Compass', 12, 13, { requiredAttendees: [employee.id] })
  // The employee is invited this time, so the same kind of booking now counts.
  expect(await pull(employee)).toBe(true)
})

test('the scheduler’s pull tells only of the places that it names, not of joined ones', async () => {
  await book(employee, 'Conference Hall East', 10, 11)
  const pull = async (name: string) => {
    const { body } = await scheduler.post('Listener/SchedulerWS.svc/Pull', {
      fromdate: toWire(now),
      date: toWire(sunday),
      locationids: [await placeId(scheduler, name)],
    })
    return body.flag('reservations')
  }
  // A booking of East also blocks the whole hall, but only East is named in it.
  expect([await pull('Conference Hall East'), await pull('Conference Hall')]).toEqual([true, false])
})

test('checking in waits for its time, and ending early frees the place', async () => {
  const saved = await book(employee, 'Compass', 10, 12)
  const reservationId = saved.body.number('id')
  const act = async (name: string) =>
    (await employee.post(`Services/ReservationsWS.svc/${name}`, { reservationId })).status
  expect(await act('CheckIn2')).toBe(400)
  // Here `sunday` counts as a real UTC moment, so 9 hours on is 10:00 in London, when the
  // reservation starts.
  vi.setSystemTime(sunday + 9 * HOUR)
  expect(await act('EndNow')).toBe(400)
  expect(await act('CheckIn2')).toBe(200)
  // Half past ten in London. The scheduler's hour from 11 is still blocked, and becomes free only
  // when the reservation ends now.
  vi.setSystemTime(sunday + 9.5 * HOUR)
  expect((await book(scheduler, 'Compass', 11, 12)).status).toBe(409)
  expect(await act('EndNow')).toBe(200)
  expect((await book(scheduler, 'Compass', 11, 12)).status).toBe(200)
})

test('a link in a mail answers for the one who was invited', async () => {
  await book(scheduler, 'Compass', 10, 11, {
    subject: 'Fire drill',
    requiredAttendees: [employee.id],
  })
  const mail = await server.fetch(new Request(`${origin}/demo/mail`))
  // Takes the first action link on the page. The query was encoded as a whole to fit into the
  // route, so it is decoded once here before `URLSearchParams` reads it.
  const route = /#\/action\/([^"]+)/.exec(await mail.text())?.[1] ?? ''
  const { path, _sig } = Object.fromEntries(new URLSearchParams(decodeURIComponent(route)))
  // The answer goes into the path and the signature into a header, which is where the endpoint
  // looks for it.
  const follow = (client: Client, signature = _sig ?? '') =>
    client.post(`webapi/action/${path}`, {}, { vx3_actionsig: signature })

  // The signature is genuine, but the scheduler is not the one who was invited. Neither this
  // refusal nor the next uses the link up.
  expect((await follow(scheduler)).status).toBe(403)
  expect((await follow(employee, 'forged')).status).toBe(403)
  expect((await follow(employee)).body.text('message')).toBe('You accepted “Fire drill”.')
})

test('staying at home gives the desk back and declines what others planned', async () => {
  const date = '2026-06-11T00:00:00.000Z'
  // Asks what a change of status would affect, without making the change. The same question is put
  // again afterwards.
  const options = await employee.post('webapi/users/statuschangeoptions', { date, status: 2 })
  expect(options.body.flag('deskreservationsexist')).toBe(true)

  const updated = await employee.post('webapi/users/updateuserstatus', {
    date,
    status: 2,
    releasedesks: true,
    declineinvitations: true,
    buildingid: null,
  })
  // One status was sent, and a list comes back.
  expect(updated.answer).toEqual([{ date, status: [2], explicit: true, buildingid: null }])
  const after = await employee.post('webapi/users/statuschangeoptions', { date, status: 2 })
  expect(after.body.flag('deskreservationsexist')).toBe(false)
  expect(after.body.flag('attendingreservations')).toBe(false)
})

test('a permanent place is listed once a day, wherever its holder reads that', async () => {
  // Each turn starts the day at midnight in a zone that is `hour` hours ahead of UTC. For 9 that
  // is 15:00Z on 9 June, so the window touches the parking of two London days, and still only one
  // may be listed.
  for (const hour of [-5, 0, 1, 9]) {
    const { answer } = await employee.post('webapi/reservations/loadreservationoccurrences', {
      date: new Date(Date.parse('2026-06-10T00:00:00Z') - hour * HOUR).toISOString(),
      range: 1,
      timezone: 'UTC',
      showonlymyreservations: true,
    })
    // Counts in the JSON text. No match gives null, which fails the check as well.
    expect(JSON.stringify(answer).match(/"subject":"Parking"/g)).toHaveLength(1)
  }
})
