import { readFileSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DAY, HOUR, MINUTE, toIso, toWire } from '../dates'
import { createDemoServer } from '../server'
import { origin, signIn } from '../testClient'
import { createRunner, type Notice } from './backgroundRunner'

/**
 * Kept as text, because the runner evaluates the whole script for each event.
 */
const script = readFileSync('public/background.js', 'utf8')
const strings = { title: 'Automatic check-in', permission: 'No position', success: 'Done' }
/** Harbour House, whose places all have its address. */
const building = { latitude: 51.5033, longitude: -0.0195 }
/** About 400 m north of it. */
const near = { latitude: 51.5069, longitude: -0.0195 }
/** A Sunday, when nothing else is booked. */
const start = Date.parse('2026-06-21T09:00:00Z')

let server: ReturnType<typeof createDemoServer>
let employee: Awaited<ReturnType<typeof signIn>>
let store: Map<string, string>
let notices: Notice[]
let requests: { path: string; headers: Headers; body: Record<string, unknown> }[]
/** Stubbed responses by endpoint name, which override the demo server's. */
let answers: Record<string, () => Response>
/**
 * Tests replace this function halfway through to move the phone.
 */
let position: () => typeof building | null
let send: ReturnType<typeof createRunner>

beforeEach(async () => {
  // With just `Date` faked, timers and promises keep running normally. The sign-in takes place 11
  // days before `start` and the clock then jumps to 5 minutes before it, so the session isn't
  // fresh when a test begins.
  vi.useFakeTimers({ now: start - 11 * DAY, toFake: ['Date'] })
  server = createDemoServer()
  employee = await signIn(server, 'employee')
  vi.setSystemTime(start - 5 * MINUTE)
  store = new Map()
  notices = []
  requests = []
  answers = {}
  position = () => building
  send = createRunner(script, {
    store,
    // The extra function looks the variable up at each call; passing `position` itself would fix
    // the first one.
    position: () => position(),
    notify: (notice) => notices.push(notice),
    fetch: async (input, init) => {
      const request = new Request(input, init)
      // Keeps what follows the last slash, so `webapi/reservations/CheckIn2` would become
      // `CheckIn2`. The keys of `answers` have this short form.
      const path = request.url.replace(/.*\//, '')
      // A body can be read once, so the log reads a clone and leaves the request itself for the
      // server.
      requests.push({ path, headers: request.headers, body: await request.clone().json() })
      return answers[path]?.() ?? server.fetch(request)
    },
  })
})

afterEach(() => {
  vi.useRealTimers()
})

/**
 * `more` is spread last and so overrides the session's defaults, such as the radius of 300 m.
 */
function register(more: object = {}) {
  const { token } = employee
  const session = { token, aud: `1:${employee.id}`, hostdomain: origin, checkinradius: 300 }
  return send('useToken', { ...session, strings, ...more })
}

/** Books places for an hour from `start`, and returns the server's push for the reservation. */
async function book(...names: string[]) {
  // Names that match no place are silently left out of the reservation.
  const { body } = await employee.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const places = body.records('view').filter((row) => names.includes(row.text('n')))
  const saved = await employee.post('Services/ReservationsWS.svc/Save6', {
    locations: places.map((row) => row.number('id')),
    hosts: [employee.id],
    startDate: toWire(start),
    endDate: toWire(start + HOUR),
    timezone: 'UTC',
  })
  expect(saved.status).toBe(200)
  const { answer } = await employee.post('webapi/reservations/loadreservationoccurrences', {
    date: toIso(start),
    range: 1,
    timezone: 'UTC',
    showonlymyreservations: true,
  })
  // Taking the first occurrence relies on the day holding no other reservation of the employee.
  const [{ id }] = answer as { id: string }[]
  return { aud: `1:${employee.id}`, reservationid: id, occurrencedate: toIso(start) }
}

/**
 * Asks the server, so a notice alone doesn't pass for a check-in.
 */
async function isCheckedIn({ reservationid, occurrencedate }: Awaited<ReturnType<typeof book>>) {
  const { body } = await employee.post('webapi/reservations/loadreservationoccurrence', {
    reservationid,
    occurrencedate,
    timezone: 'UTC',
  })
  return body.number('checkedinby') === employee.id
}

test('who arrives is checked in and told so; who is elsewhere is not', async () => {
  await register()
  const push = await book('Anchor Room')
  // The difference of 0.0036° in latitude is about 400 m, beyond the registered radius of 300 m.
  position = () => near
  await send('autocheckin', push)
  expect(await isCheckedIn(push)).toBe(false)
  expect(notices).toEqual([])

  position = () => building
  // Both event names lead to the same check-in.
  await send('remoteNotification', push)
  expect(await isCheckedIn(push)).toBe(true)
  const body = `(${push.reservationid}) - Anchor Room`
  expect(notices).toMatchObject([{ id: 100, title: strings.title, body }])
  expect(requests.at(-1)).toMatchObject({
    path: 'CheckIn2',
    body: { autocheckin: true, moveStart: false, token: employee.token },
  })
})

test('the position that the phone’s shell has just read counts, not the runner’s old one', async () => {
  await register()
  const push = await book('Anchor Room')
  // The runner's own position is still the building, which would allow a check-in. The one in the
  // push wins, even when it is null.
  await send('autocheckin', { ...push, position: near })
  await send('autocheckin', { ...push, position: null })
  expect(await isCheckedIn(push)).toBe(false)
  expect(notices).toEqual([])

  // Being told not to locate and failing to locate both end in the notice about the permission.
  await send('autocheckin', { ...push, mayLocate: false })
  position = () => {
    throw new Error('unauthorized')
  }
  await send('autocheckin', push)
  const notice = { id: 100, title: strings.title, body: strings.permission }
  expect(notices).toMatchObject([notice, notice])
  expect(await isCheckedIn(push)).toBe(false)
})

test('pushes for others, and those after the logout, ask for nothing', async () => {
  const push = await book('Anchor Room')
  // Reading the position at all would throw here, so the test also covers that nobody is located
  // needlessly.
  position = () => expect.fail('The position was read')
  await send('autocheckin', push)
  await register()
  await send('autocheckin', { ...push, aud: '1:2' })
  await send('clear')
  await send('autocheckin', push)
  expect(requests).toEqual([])
  // The logout removes the token and the rest of the session, but leaves `aud`.
  expect([...store.keys()]).toEqual(['aud'])
})

test('a place without a position or with a refusal leaves the others their turn', async () => {
  // A radius of '0' counts as none, which brings in the default.
  await register({ checkinradius: '0' })
  const here = { lat: building.latitude, lng: building.longitude }
  // The first desk has no coordinates and is passed over, the second is refused and the third
  // accepted. That makes two check-ins for three desks.
  const locations = [undefined, here, here].map((coords, index) => ({
    location: { name: `Desk ${index}`, coords },
  }))
  answers.GetOccurrence = () => Response.json({ id: 7, occurrence: { locations } })
  const checkIns = [new Response(null, { status: 400 }), new Response()]
  answers.CheckIn2 = () => checkIns.shift() ?? expect.fail('A third check-in')
  // 400 m away, within the default radius of 500 m.
  position = () => near
  await send('autocheckin', { aud: `1:${employee.id}`, reservationid: 7, occurrencedate: 'soon' })
  expect(requests.map(({ path }) => path)).toEqual(['GetOccurrence', 'CheckIn2', 'CheckIn2'])
  // A date that can't be parsed is sent as moment 0, not left out.
  expect(requests[0]?.body.occurrenceDate).toBe(toWire(0))
  // The notice names all the places of the reservation, including those that weren't checked in.
  expect(notices).toMatchObject([{ body: '(7) - Desk 0, Desk 1, Desk 2' }])
})

test('an unreadable answer ends the event with its reason', async () => {
  await register()
  answers.GetOccurrence = () => Response.json({ message: 'Gone' }, { status: 404 })
  const push = { aud: `1:${employee.id}`, reservationid: 7, occurrencedate: toWire(start) }
  // The event is rejected with a plain string, not an `Error`.
  await expect(send('autocheckin', push)).rejects.toContain('locations')
  expect(requests[0]?.body.occurrenceDate).toBe(toWire(start))
  expect(notices).toEqual([])
})

test('the debug log keeps its last forty lines, newest first', async () => {
  await send('setData', { debug: false })
  expect(store.size).toBe(0)
  // Months count from 0, so 2 is March. The log pads hours and minutes, but not months and days.
  vi.setSystemTime(new Date(2025, 2, 7, 9, 5))
  await send('setData', { debug: true })
  expect(await send('getLogs')).toEqual({ logs: '["2025/3/7-09:05;50;Debug flag;true"]' })

  await register()
  for (let index = 0; index < 30; index++) await send('autocheckin', { aud: `other ${index}` })
  await send('clear')
  const { logs } = (await send('getLogs')) as { logs: string }
  const lines: string[] = JSON.parse(logs)
  expect(lines).toHaveLength(40)
  // The newest line is still the last push, so the logout neither empties the log nor adds to it.
  expect(lines[0]).toContain(`;510;aud;1:${employee.id}{"aud":"other 29"}`)
  expect(requests).toEqual([])
})

test('a notice comes five seconds later by the clocks of both systems', async () => {
  await register()
  // Starting at second 58 makes the five seconds cross into the next minute: 09:00:58 becomes
  // 09:01:03.
  vi.setSystemTime(new Date(2026, 5, 21, 9, 0, 58))
  await send('autocheckin', { aud: `1:${employee.id}`, mayLocate: false })
  const [notice] = notices
  // The same value has to pass both checks: as a date it is the correct moment, but as JSON it
  // shows the local clock's digits in spite of the `Z`.
  expect(notice?.scheduleAt).toEqual(new Date(2026, 5, 21, 9, 1, 3))
  // Android reads it as local time.
  expect(JSON.stringify(notice)).toContain('"2026-06-21T09:01:03.000Z"')
})
