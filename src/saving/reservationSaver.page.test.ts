import { addHours } from 'date-fns'
import { beforeEach, expect, test } from 'vitest'
import type { DemoServer } from '../../demo/server'
import { ATTENDEE_TYPE } from '@/core/codes'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { toServerIsoString, zonedWallClockToUtc } from '@/core/dates/dates'
import { loadReservationOccurrences } from '@/core/endpoints/reservations'
import { provideHost } from '@/core/host'
import { Attendee } from '@/core/records/people/attendee'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { attendeeIdsByType } from '@/core/records/reservations/saveRequest'
import { isOutcomeUnknown, reportRows } from '@/core/server/transport'
import { serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserStore } from '@/people/userStore'
import { ianaZone } from '@/profile/ianaZone'
import { loadOccurrence } from '@/reservation-actions/loadOccurrence'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { reservationSaver } from './reservationSaver'
import { useUnansweredBookingsStore } from './unansweredBookingsStore'

let demo: DemoServer
beforeEach(async () => {
  demo = await serveDemo()
  await show({ render: () => null })
  await signInAs('employee')
})

async function signInAs(name: string) {
  await signInToDemo(name)
  provideHost({ settings: useSettingsStore })
  await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
}

function pass({ url, headers, body }: AskedRequest) {
  return demo.fetch(new Request(url, { method: 'POST', headers, body: JSON.stringify(body) }))
}

/** One of the demo's desks, on a night when all are free. Like a chat's suggestion, it names nobody. */
async function deskWish(name: string) {
  const places = await reportRows<{ id: number; n: string }>('locationfieldsettingandrestype')
  const startdate = addHours(addDays(startOfDay(new Date()), 20), 4)
  return new ReservationOccurrence({
    locations: places.filter(({ n }) => n === name).map(({ id }) => id),
    startdate,
    enddate: addHours(startdate, 1),
    timezone: useSettingsStore().timezone,
  })
}

/** A gateway gives up on the first save, which the server makes only when `finish` is called. */
async function loseWhileSaving(wish: ReservationOccurrence, saver = reservationSaver()) {
  const saves = serve('Save6', 504, pass)
  await expect(saver.save(wish)).rejects.toSatisfy(isOutcomeUnknown)
  return { saves, finish: () => Promise.all(saves.slice(0, 1).map(pass)) }
}

test('what was booked after all is told, and another place takes a new press', async () => {
  const { saves, finish } = await loseWhileSaving(await deskWish('2.101'))
  await finish()
  const other = await deskWish('2.102')
  await expect(reservationSaver().save(other)).rejects.toMatchObject({
    texts: { title: 'Your earlier booking went through after all', closeText: 'Close' },
  })
  expect(saves).toHaveLength(1)
  await expect(reservationSaver().save(other)).resolves.toHaveProperty('id')
})

test.each([
  ['got no answer', () => 504],
  ['was still waited for', () => new Promise(() => {})],
])('a save that %s is looked for also after a reload', async (_, answer) => {
  const saves = serve('Save6', answer, pass)
  void reservationSaver()
    .save(await deskWish('2.101'))
    .catch(() => {})
  await expect.poll(() => saves).toHaveLength(1)
  await Promise.all(saves.map(pass))
  useUnansweredBookingsStore().$dispose()
  await expect(reservationSaver().save(await deskWish('2.102'))).rejects.toMatchObject({
    message: expect.stringContaining('is yours'),
  })
  expect(saves).toHaveLength(1)
})

test('the same wish once more is found, not sent', async () => {
  const { saves, finish } = await loseWhileSaving(await deskWish('2.101'))
  await finish()
  await expect(reservationSaver().save(await deskWish('2.101'))).resolves.toHaveProperty('id')
  expect(saves).toHaveLength(1)
})

test('a second try that is refused because the first has just arrived is a success', async () => {
  const [wish, saver] = [await deskWish('2.101'), reservationSaver()]
  const { finish } = await loseWhileSaving(wish, saver)
  serve('Save6', (asked: AskedRequest) => finish().then(() => pass(asked)))
  await expect(saver.save(wish)).resolves.toHaveProperty('id')
})

test('a colleague’s reservation of the same place and time is not taken for one’s own', async () => {
  await signInAs('scheduler')
  await reservationSaver().save(await deskWish('2.101'))
  await signInAs('employee')
  const [wish, saver] = [await deskWish('2.101'), reservationSaver()]
  saver.expectLost(wish)
  await expect(saver.save(wish)).rejects.toMatchObject({ message: expect.stringMatching(/taken/) })
})

/** The wish for one desk, with a number plate and guests. */
async function wishWith(plate: string | null, guests: number[]) {
  const field = useSettingsStore().fields.find(({ fieldname }) => fieldname === 'numberplate')
  return Object.assign(await deskWish('2.101'), {
    fieldvalues: [{ ...field, value: plate }],
    attendees: guests.map(
      (userid) => new Attendee({ userid, attendeetype: ATTENDEE_TYPE.REQUIRED }),
    ),
  })
}

test.each([
  ['the same answers', 'AB 123', [7, 5], 'found'],
  ['a field left empty', null, [5, 7], 'found'],
  ['another field value', 'ZZ 999', [5, 7], 'is taken'],
  ['other attendees', 'AB 123', [5], 'is taken'],
])(
  'an expected save with %s never changes the stored reservation',
  async (_, plate, guests, end) => {
    await reservationSaver().save(await wishWith('AB 123', [5, 7]))
    const saves = serve('Save6', pass)
    const [wish, saver] = [await wishWith(plate, guests), reservationSaver()]
    saver.expectLost(wish)
    expect(
      await saver.save(wish).then(
        () => 'found',
        ({ message }: Error) => message,
      ),
    ).toContain(end)
    expect(saves).toHaveLength(end === 'found' ? 0 : 1)
    for (const { body } of saves) expect(body).not.toHaveProperty('reservationId')
  },
)

test.each([
  ['somebody joins', [5], [5, 7], [5], [5, 7]],
  ['somebody joins and another is invited', [5], [5, 7], [5, 8], [5, 7, 8]],
  ['another is invited', [5], [5], [5, 8], [5, 8]],
  ['somebody is no longer invited', [5, 8], [5, 8], [5], [5]],
  ['somebody was taken out', [5, 8], [8], [5, 8], [5, 8]],
])('a first try that arrives late is found when %s', async (_, first, now, second, guests) => {
  const [wish, saver] = [await wishWith(null, first), reservationSaver()]
  const { saves, finish } = await loseWhileSaving(wish, saver)
  serve(
    'Save6',
    async (asked: AskedRequest) => {
      const [answer = Response.error()] = await finish()
      const { id: reservationId } = await answer.json()
      const changes = { reservationId, requiredAttendees: now }
      for (const sent of saves.slice(0, 1))
        await pass({ ...sent, body: { ...(sent.body as object), ...changes } })
      // It is refused, which is lost as well.
      await pass(asked)
      return 504
    },
    pass,
  )
  wish.attendees = (await wishWith(null, second)).attendees
  const { id } = await saver.save(wish)
  const stored = await loadOccurrence(Object.assign(wish, { id }))
  const ids = attendeeIdsByType(stored.attendees, ATTENDEE_TYPE.REQUIRED)
  expect(ids.toSorted()).toEqual(guests)
})

test('an edit between two lost tries is saved, whichever of them has arrived', async () => {
  const [wish, saver] = [await deskWish('2.101'), reservationSaver()]
  const { finish } = await loseWhileSaving(wish, saver)
  serve('Save6', () => finish().then(() => 504), pass)
  wish.notes = 'Bring cake'
  const { id } = await saver.save(wish)
  expect((await loadOccurrence(Object.assign(wish, { id }))).notes).toBe('Bring cake')
})

test('a change whose answer was lost counts once it stands as it was sent', async () => {
  const listed = await loadReservationOccurrences({
    date: toServerIsoString(addDays(startOfDay(new Date()), 1)),
    range: 7,
    locationids: [],
    maxperday: 0,
    limitoverlaps: false,
    showonlymyreservations: true,
  })
  const desk = listed.find(({ subject }) => subject.startsWith('Desk'))
  if (!desk) throw new Error('The demo has no desk that week')
  const reservation = await loadOccurrence(desk)
  const { startdate, enddate } = await deskWish('2.101')
  const [utcstartdate, utcenddate] = [startdate, enddate].map((date) =>
    zonedWallClockToUtc(date, ianaZone(reservation.timezone)),
  )
  const subject = 'By the window'
  Object.assign(reservation, { subject, startdate, enddate, utcstartdate, utcenddate })

  let arrives = false
  serve('Save6', async (asked: AskedRequest) => {
    if (arrives) await pass(asked)
    throw new TypeError('Failed to fetch')
  })
  const saver = reservationSaver()
  await expect(saver.save(reservation)).rejects.toSatisfy(isOutcomeUnknown)
  arrives = true
  await expect(saver.save(reservation)).resolves.toMatchObject({ id: reservation.id })
})
