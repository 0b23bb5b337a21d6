import { afterEach, expect, test, vi } from 'vitest'
import { MIN_DATE, RESERVATION_TYPE_FLAGS } from '../codes'
import { host, provideHost } from '../host'
import {
  loadReservationOccurrence,
  loadReservationOccurrences,
  searchReservations,
  type OccurrencesRequest,
} from './reservations'

const nobody = host()

afterEach(() => {
  vi.unstubAllGlobals()
  provideHost(nobody)
})

function answerWith(answer: unknown) {
  const fetched = vi.fn(async (_address: string, _options: RequestInit) => Response.json(answer))
  vi.stubGlobal('fetch', fetched)
  return () => JSON.parse(String(fetched.mock.lastCall?.[1].body))
}

const day: OccurrencesRequest = {
  date: '2024-03-05T00:00:00.000Z',
  range: 1,
  locationids: [],
  maxperday: 0,
  limitoverlaps: false,
  showonlymyreservations: true,
}

test('a day is asked for by its instants and shown by the clock of the device', async () => {
  const [start, end] = [new Date(2024, 2, 5, 9), new Date(2024, 2, 5, 10)]
  const times = { startdate: start.toISOString(), enddate: end.toISOString() }
  const sent = answerWith([
    { id: 1, ...times },
    { id: 2, ...times, reservationtype: RESERVATION_TYPE_FLAGS.PERMANENT },
  ])
  const [meeting, desk] = await loadReservationOccurrences(day)

  expect(sent()).toMatchObject({ timezone: 'UTC', date: new Date(2024, 2, 5).toISOString() })
  expect(meeting).toMatchObject({ startdate: start, enddate: end, utcstartdate: start })
  expect(desk).toMatchObject({
    startdate: new Date(2024, 2, 5),
    enddate: new Date(2024, 2, 5, 23, 59, 59),
  })
})

test('a day in a named zone has the clock of that zone, and its instants', async () => {
  const times = { startdate: '2024-03-05T00:30:00Z', enddate: '2024-03-05T01:30:00Z' }
  const sent = answerWith([
    { id: 1, ...times },
    { id: 2, ...times, reservationtype: RESERVATION_TYPE_FLAGS.PERMANENT },
  ])
  const [meeting, desk] = await loadReservationOccurrences(day, {}, [], 'Asia/Tokyo')
  expect(sent()).toEqual({ ...day, timezone: 'UTC', date: '2024-03-04T15:00:00.000Z' })
  expect(meeting).toMatchObject({
    startdate: new Date(2024, 2, 5, 9, 30),
    utcstartdate: new Date(times.startdate),
  })
  expect(desk).toMatchObject({
    startdate: new Date(2024, 2, 5),
    enddate: new Date(2024, 2, 5, 23, 59, 59),
    utcstartdate: new Date('2024-03-04T15:00:00Z'),
    utcenddate: new Date('2024-03-05T14:59:59Z'),
  })
})

test('one reservation is shown by the clock of its own zone', async () => {
  provideHost({ settings: () => ({ fields: [], tz_map: { TOK: 'Asia/Tokyo' } }) })
  const sent = answerWith({
    id: 1,
    timezone: 'TOK',
    startdate: '2024-03-05T00:30:00Z',
    enddate: '2024-03-05T01:30:00Z',
    occurrencedate: MIN_DATE,
  })
  const series = await loadReservationOccurrence({ reservationid: '1', occurrencedate: MIN_DATE })
  expect(sent()).toEqual({ reservationid: '1', occurrencedate: MIN_DATE, timezone: 'UTC' })
  expect(series).toMatchObject({
    startdate: new Date(2024, 2, 5, 9, 30),
    utcstartdate: new Date('2024-03-05T00:30:00Z'),
    occurrencedate: new Date(MIN_DATE),
  })

  await loadReservationOccurrence({
    reservationid: '1',
    occurrencedate: '2024-03-05T09:30:00.000Z',
  })
  expect(sent().occurrencedate).toBe(new Date(2024, 2, 5, 9, 30).toISOString())
})

test('what a search finds by the person’s clock has its instants, wherever the device is', async () => {
  provideHost({
    authkit: () => ({ ...nobody.authkit(), timezone: 'TOK' }),
    settings: () => ({ fields: [], tz_map: { TOK: 'Asia/Tokyo' } }),
  })
  const times = { startdate: '2024-03-05T09:30:00Z', enddate: '2024-03-05T10:30:00Z' }
  const sent = answerWith([{ id: 1, ...times, occurrencedate: MIN_DATE }])
  const wanted = { range: 1, searchcriteria: 'tea', searchmyreservations: false }
  const [found] = await searchReservations({ from: new Date('2024-03-04T15:00:00Z'), ...wanted })
  expect(sent()).toEqual({ ...wanted, date: '2024-03-05T00:00:00.000Z' })
  expect(found).toMatchObject({
    utcstartdate: new Date('2024-03-05T00:30:00Z'),
    utcenddate: new Date('2024-03-05T01:30:00Z'),
    utcoccurrencedate: null,
  })
})
