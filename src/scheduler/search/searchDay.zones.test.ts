import { afterEach, expect, test, vi } from 'vitest'
import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { host, provideHost } from '@/core/host'
import { searchDay } from './searchDay'

const nobody = host()
afterEach(() => {
  vi.unstubAllGlobals()
  provideHost(nobody)
})

const row = (id: string, start: string, end: string, reservationtype = 0) => ({
  id,
  startdate: `2026-01-${start}:00.000Z`,
  enddate: `2026-01-${end}:00.000Z`,
  occurrencedate: `2026-01-${start}:00.000Z`,
  reservationtype,
})
/** In London time, the user's zone. */
const booked = [
  row('noon before', '12T12:00', '12T13:00'),
  row('overnight', '12T23:00', '13T01:00'),
  row('noon', '13T12:00', '13T13:00'),
  row('evening', '13T20:00', '13T21:00'),
  row('night after', '14T02:00', '14T03:00'),
  ...[12, 13, 14].map((day) =>
    row('own desk', `${day}T00:00`, `${day}T23:59`, RESERVATION_TYPE_FLAGS.PERMANENT),
  ),
]

test.each([
  ['Europe/London', [13], ['overnight', 'noon', 'evening', 'own desk']],
  ['Asia/Tokyo', [12, 13], ['overnight', 'noon', 'own desk']],
  ['America/New_York', [13, 14], ['noon', 'evening', 'own desk', 'night after']],
])('a day of the grid in %s is searched by the person’s days', async (zone, days, ids) => {
  provideHost({
    authkit: () => ({ ...nobody.authkit(), timezone: 'LON' }),
    settings: () => ({ fields: [], tz_map: { LON: 'Europe/London' } }),
  })
  const asked: string[] = []
  vi.stubGlobal('fetch', async (_address: string, { body }: RequestInit) => {
    const { date } = JSON.parse(String(body))
    asked.push(date)
    const isThen = (time: string) => time.startsWith(date.slice(0, 10))
    return Response.json(booked.filter((each) => isThen(each.startdate) || isThen(each.enddate)))
  })
  const criteria = { searchcriteria: '', searchmyreservations: true }
  const found = await searchDay(new Date(2026, 0, 13), zone, criteria)
  expect(asked).toEqual(days.map((day) => `2026-01-${day}T00:00:00.000Z`))
  expect(found.map(({ id }) => id)).toEqual(ids)
})
