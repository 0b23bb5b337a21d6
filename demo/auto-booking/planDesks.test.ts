/*
 * Runs the planner to its end against a fresh demo organisation and compares its messages with the
 * bookings in the book. The clock stands still, because the planner skips days up to today and
 * removes just those earlier bookings that are still ahead. The expected dates follow from the
 * stored wishes of person 1.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DAY, HOUR } from '../dates'
import { createOrganisation, type Organisation } from '../organisation'
import type { Person } from '../people/people'
import { wishesOf } from './deskWishes'
import { planDesks, type DeskNews } from './planDesks'

/** Wednesday. */
const now = Date.parse('2026-06-10T09:00:00Z')
/** Midnights of London, an hour ahead of UTC: two whole weeks from a Monday. */
const period = {
  from: Date.parse('2026-06-21T23:00:00Z'),
  to: Date.parse('2026-07-04T23:00:00Z'),
}

let organisation: Organisation
let person: Person

beforeEach(() => {
  // Just `Date` is replaced, so real timers keep working.
  vi.useFakeTimers({ now, toFake: ['Date'] })
  organisation = createOrganisation({ token: 'demo' })
  const found = organisation.people.get(1)
  if (!found) throw new Error('Nobody is there')
  person = found
})
afterEach(() => void vi.useRealTimers())

function plan() {
  // Spreading pulls the generator to its end; without that nothing would be booked.
  const news = [...planDesks(organisation, person, period)]
  return { news, days: news.flatMap(dayOf) }
}

/**
 * The day of a message about a booked desk, or nothing for the start, the end and the candidates,
 * so that `flatMap` leaves only days.
 */
function dayOf({ event, message }: DeskNews): string[] {
  const [entry] = message.data
  return event === 'environment' && entry && 'd' in entry ? [String(entry.d)] : []
}

function desksOn(day: string) {
  // The UTC day is close enough for London, as office hours don't touch midnight.
  const start = Date.parse(`${day}T00:00:00Z`)
  return organisation.book
    .ofPeople([person.id], start, start + DAY)
    .filter(({ details }) => details.subject.startsWith('Desk'))
}

test('a run opens with a start and the places, closes with an end, and books what it tells', () => {
  const { news, days } = plan()
  expect(news.slice(0, 2).map(({ event, message }) => [event, message.state])).toEqual([
    ['environment', 'start'],
    ['affinity', undefined],
  ])
  expect(news.at(-1)?.message).toMatchObject({ state: 'end', data: [] })
  // Three days of each week, in the middle of it.
  expect(days).toEqual(
    ['06-23', '06-24', '06-25', '06-30', '07-01', '07-02'].map((d) => `2026-${d}`),
  )
  // Checks that each announced day was really booked, and only once.
  for (const day of days) expect(desksOn(day)).toHaveLength(1)
})

test('a second run replaces the first, and the wishes decide about its days', () => {
  plan()
  const wishes = wishesOf(person, organisation)
  wishes.daysPerWeek = 1
  // Midnight of Monday 29 June in London.
  wishes.daysAway = [Date.parse('2026-06-28T23:00:00Z')]
  // Monday, from 10:00 to 12:00.
  wishes.days = [{ dayofweek: 2, selected: true, type: 0, startsat: 600, endsat: 720 }]
  // The first week takes its wished Monday. In the second that Monday is away, so the single day
  // falls on Wednesday, the middle of the week.
  expect(plan().days).toEqual(['2026-06-22', '2026-07-01'])
  // The first run had booked this day, so an empty list shows that its booking was removed.
  expect(desksOn('2026-06-24')).toEqual([])
  const [morning] = desksOn('2026-06-22')
  expect(morning && morning.end - morning.start).toBe(2 * HOUR)
})
