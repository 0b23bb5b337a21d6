import { expect, test } from 'vitest'
import {
  ReservationOccurrence,
  type ReservationRecord,
} from '@/core/records/reservations/reservation'
import { dayClock } from './dayClock'
import { sharesOf } from './lanes'
import { blocksOf, linkedRooms, reservationKey } from './reservationBlocks'

const ground = {
  clock: dayClock(new Date(2026, 5, 9), 'Europe/London'),
  place: (id: number) => ({ p: id === 3 ? 15 : 0, c: 10 }),
  service: () => ({ cleanupTime: 30 }),
  linked: linkedRooms(
    [
      { id: 4, fieldsValues: { 9: [4, 5, 6] } },
      { id: 5, fieldsValues: {} },
    ],
    9,
  ),
}

function reservation(from: string, to: string, fields: Partial<ReservationRecord> = {}) {
  const [utcstartdate, utcenddate] = [new Date(from), new Date(to)]
  return new ReservationOccurrence({ id: '7', utcstartdate, utcenddate, ...fields } as object)
}

test('a reservation stands on each of its places, with the longest time before and after', () => {
  const booked = reservation('2026-06-09T06:00Z', '2026-06-09T08:00Z', {
    locations: [3, 2],
    services: [1],
    customcleanuptime: 20,
  })
  const times = { start: 420, end: 540, before: 15, after: 30 }
  expect(blocksOf(booked, ground)).toMatchObject([
    { lane: 3, ...times },
    { lane: 2, ...times },
  ])
})

test('half a room is taken with the whole one, and the whole one with its half', () => {
  const lanes = (locations: number[]) =>
    blocksOf(reservation('2026-06-09T06:00Z', '2026-06-09T08:00Z', { locations }), ground).map(
      ({ lane, joined }) => [lane, joined],
    )
  expect(lanes([4])).toEqual([
    [4, undefined],
    [5, 4],
    [6, 4],
  ])
  expect(lanes([4, 5])).toEqual([
    [4, undefined],
    [5, undefined],
    [6, 4],
  ])
  expect(lanes([6])).toEqual([
    [6, undefined],
    [4, 6],
  ])
})

test('what goes on over midnight keeps its true times', () => {
  const night = reservation('2026-06-08T21:00Z', '2026-06-09T22:59:59Z', { locations: [1] })
  expect(blocksOf(night, ground)).toMatchObject([{ start: -120, end: 1440 }])
})

test('each occurrence has a key of its own, also without an id', () => {
  const keys = [
    { occurrencedate: new Date(1) },
    { occurrencedate: new Date(2) },
    { id: '', reservationtype: 65, locations: [1] },
    { id: '', reservationtype: 65, locations: [2] },
    { id: '', reservationtype: 1 },
  ].map((fields) => reservationKey(reservation('2026-06-09T06:00Z', '2026-06-09T08:00Z', fields)))
  expect(new Set(keys).size).toBe(keys.length)
})

test('only what is there at the same time shares a lane’s width', () => {
  const spans = [
    [0, 60],
    [30, 90],
    [60, 120],
    [120, 180],
  ] as const
  const shares = sharesOf(
    spans.map(([start, end], key) => ({ key: `${key}`, lane: 1, start, end, before: 0, after: 0 })),
  )
  expect([...shares.values()]).toEqual([
    { place: 0, of: 2 },
    { place: 1, of: 2 },
    { place: 0, of: 2 },
    { place: 0, of: 1 },
  ])
})
