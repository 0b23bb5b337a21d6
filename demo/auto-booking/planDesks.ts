/*
 * Plans desks in three stages: choose candidates that suit the person, pick the office days, then
 * book the best free desk for each day. It is a generator, so nothing is removed or booked until
 * the first `next()`, and each day is booked just before its message is yielded; a consumer that
 * stops pulling stops the booking too. The bookings are kept in `wishes.run`, where the next run
 * finds them. Days are handled as wall-clock midnights of the person's zone and become instants
 * only once their hours are known.
 */
import { LOCATION_CATEGORIES } from '@/core/codes'
import { DAY, HOUR, MINUTE, startOfDay, timeOfDay, toIso, weekdayOf } from '../dates'
import type { Organisation } from '../organisation'
import type { Person } from '../people/people'
import { RESOURCE } from '../places/placeFields'
import { mayBook, type Place } from '../places/places'
import { Planner } from '../reservations/planner'
import { toClock, toInstant } from '../zones'
import { IGNORE, PREFER, wishesOf, wishFor, type DayWish, type DeskRun } from './deskWishes'

/** A progress message of a planning run: first the candidate desks, then one per booked day. */
export interface DeskNews {
  event: 'affinity' | 'environment'
  /**
   * `type` goes with the event: 1 for environment, 2 for affinity. Messages about a booked day
   * have no `state`.
   */
  message: { type: 1 | 2; state?: 'start' | 'end'; data: object[] }
}

/** Instants. */
export interface Period {
  from: number
  /**
   * The day that contains this instant is still planned.
   */
  to: number
}

interface Candidate {
  place: Place
  reason: string
  /**
   * Higher is better; see `findCandidates` for the points.
   */
  weight: number
}

/** Books a desk for each office day of a period, replacing the previous run's future bookings. */
export function* planDesks(
  organisation: Organisation,
  person: Person,
  period: Period,
): Generator<DeskNews> {
  const wishes = wishesOf(person, organisation)
  // Must come before `officeDays`, which would otherwise skip the days that the old run still
  // holds. Bookings that have already started stay.
  for (const reservation of wishes.run?.reservations ?? [])
    if (reservation.first.start > Date.now()) organisation.book.remove(reservation)
  const run: DeskRun = { isRunning: true, reservations: [] }
  // Replaces the old run before the first message, so that settings loaded meanwhile report this
  // one as running.
  wishes.run = run
  yield environment([], 'start')

  const candidates = findCandidates(organisation, person)
  const data = candidates.map(({ place, reason, weight }) => ({
    id: place.id,
    n: place.name,
    r: reason,
    w: weight,
  }))
  yield { event: 'affinity', message: { type: 2, data } }

  const planner = new Planner(organisation)
  // The list of days is complete before the first booking is made, so the bookings of this run
  // don't affect the choice of days.
  for (const { day, ...times } of officeDays(organisation, person, period)) {
    const desks = rateDesks(organisation, person, candidates, times)
    const [best] = desks
    const [occurrence] = best
      ? planner.enter({
          ...times,
          host: person.id,
          zone: person.zone,
          locations: [best.place.id],
          details: { subject: `Desk ${best.place.name}` },
        })
      : []
    // With no free candidate, or no occurrence from the planner, the day passes without a booking
    // or a message.
    if (!occurrence) continue
    run.reservations.push(occurrence.reservation)
    const d = toIso(day).slice(0, 10)
    // The first entry is the booked desk, the others are the alternatives, as `rateDesks` sorts by
    // weight.
    yield environment(
      desks.map(({ place, weight, note }) => ({ d, id: place.id, w: weight, r: note })),
    )
  }
  // Set before the last message, so that a consumer reacting to the end already sees a finished
  // run.
  run.isRunning = false
  yield environment([], 'end')
}

function environment(data: object[], state?: 'start' | 'end'): DeskNews {
  return { event: 'environment', message: { type: 1, state, data } }
}

/** The desks that suit a person best, whatever the day. */
function findCandidates(organisation: Organisation, person: Person): Candidate[] {
  const { places, book } = organisation
  const wishes = wishesOf(person, organisation)
  // Places of the person's bookings in the last 30 days.
  const lately = book
    .ofPeople([person.id], Date.now() - 30 * DAY, Date.now())
    .flatMap(({ details }) => details.locations)
  return places
    .bookable()
    .filter(({ resourcetypes }) => resourcetypes.includes(RESOURCE.desk))
    .filter((place) => mayBook(place, person.groups) && wishFor(place, wishes) !== IGNORE)
    .map((place) => {
      const isKnown = lately.includes(place.id)
      const isPreferred = wishFor(place, wishes) === PREFER
      const isHome = places.buildingOf(place)?.id === person.preferences.workingoffice
      // The weights add up, to at most 90, but just one reason is shown. A desk in the own
      // building that was used lately has 50 points and says "You sat here lately", although the
      // building gave more of them.
      return {
        place,
        weight: (isPreferred ? 40 : 0) + (isHome ? 30 : 0) + (isKnown ? 20 : 0),
        reason: isKnown
          ? 'You sat here lately'
          : isPreferred
            ? 'In a place that you prefer'
            : isHome
              ? 'In your building'
              : '',
      }
    })
    .toSorted((a, b) => b.weight - a.weight)
    .slice(0, 30)
}

/** The five best free candidates, each with the occupancy of its zone. */
function rateDesks(
  organisation: Organisation,
  person: Person,
  candidates: Candidate[],
  { start, end }: { start: number; end: number },
) {
  const { book, places } = organisation
  const { colleagues } = wishesOf(person, organisation)
  const ids = candidates.map(({ place }) => place.id)
  // Asked once for all candidates, for exactly the hours of this day.
  const taken = book.taken(ids, start, end)
  return candidates
    .filter(({ place }) => !taken.has(place.id))
    .map(({ place, weight }) => {
      const zone = places.groupOf(place, LOCATION_CATEGORIES.ZONE)
      const desks = places.inside(zone?.id ?? 0).map(({ id }) => id)
      const holds = book.holders(desks, start, end)
      // A colleague with a booking in the same zone adds 25 points: a desk in the own building
      // rises from 30 to 55 and overtakes a preferred one with 40.
      const isNear = holds.some(({ occurrence }) =>
        occurrence.details.attendees.some(({ userid }) => colleagues.includes(userid)),
      )
      // Counts places rather than bookings, so a desk shared by a morning and an afternoon booking
      // counts once.
      const count = new Set(holds.map((hold) => hold.place)).size
      return {
        place,
        weight: weight + (isNear ? 25 : 0),
        note: `${count} of ${desks.length} desks taken`,
      }
    })
    .toSorted((a, b) => b.weight - a.weight)
    .slice(0, 5)
}

/** The person's office days with their times, leaving out days that already have a desk. */
function officeDays(organisation: Organisation, person: Person, { from, to }: Period) {
  const { zone, preferences } = person
  const { daysAway, daysPerWeek, days: answers } = wishesOf(person, organisation)
  const dayOf = (instant: number) => startOfDay(toClock(instant, zone))
  const away = new Set(daysAway.map(dayOf))
  // Planning starts tomorrow at the earliest, even if the period began before.
  const first = Math.max(dayOf(from), dayOf(Date.now()) + DAY)
  // Wishes count weekdays from 1 and `weekdayOf` from 0, both starting on Sunday, hence the added
  // 1.
  const answerFor = (day: number) =>
    answers.find(({ dayofweek }) => dayofweek === weekdayOf(day) + 1)

  const weeks = new Map<number, number[]>()
  // These are wall-clock values, so adding DAY reaches the next midnight even when the clocks
  // change.
  for (let day = first; day <= dayOf(to); day += DAY) {
    // Bit 0 is Sunday, so Monday to Friday is 0b111110.
    const isWorkday = (preferences.workingdays & (1 << weekdayOf(day))) !== 0
    const answer = answerFor(day)?.selected
    // An explicit no excludes a workday, an explicit yes admits a day off, and a day away is left
    // out whatever the answer.
    if (answer === false || (!isWorkday && answer !== true) || away.has(day)) continue
    // Steps back to Monday: Wednesday is 3, and (3 + 6) % 7 gives 2 days. Sunday gives 6, so it
    // closes the week instead of opening one.
    const monday = day - ((weekdayOf(day) + 6) % 7) * DAY
    weeks.set(monday, [...(weeks.get(monday) ?? []), day])
  }
  const isWished = (day: number) => Number(answerFor(day)?.selected === true)
  // Without a preference, favour the middle of the week, when most people come.
  const fromMiddle = (day: number) => Math.abs(weekdayOf(day) - 3)
  // Wished days come first, then those nearest to Wednesday; the cut to `daysPerWeek` follows, and
  // the rest returns to date order. Days that already have a desk are removed only afterwards, so
  // they use up a place in their week and aren't replaced by another day.
  return [...weeks.values()]
    .flatMap((days) =>
      days
        .toSorted((a, b) => isWished(b) - isWished(a) || fromMiddle(a) - fromMiddle(b))
        .slice(0, daysPerWeek)
        .toSorted((a, b) => a - b),
    )
    .map((day) => {
      const { startsat, endsat } = workingTime(preferences, answerFor(day))
      return { day, start: toInstant(day + startsat, zone), end: toInstant(day + endsat, zone) }
    })
    .filter(({ start, end }) => end > start && !hasDesk(organisation, person, start, end))
}

/**
 * Gives the hours as milliseconds after midnight. All day and no answer both end in the default. A
 * morning for somebody who starts after 13:00 would end before it starts, and `officeDays` drops
 * such a day.
 */
function workingTime({ startofday, endofday }: Person['preferences'], wish?: DayWish) {
  const startsat = timeOfDay(startofday)
  const endsat = timeOfDay(endofday)
  const noon = 13 * HOUR
  switch (wish?.type) {
    case 0:
      return { startsat: wish.startsat * MINUTE, endsat: wish.endsat * MINUTE }
    case 1:
      return { startsat, endsat: noon }
    case 2:
      return { startsat: noon, endsat }
    case 4:
      return { startsat: 6 * HOUR, endsat: 14 * HOUR }
    case 5:
      return { startsat: 14 * HOUR, endsat: 22 * HOUR }
    default:
      return { startsat, endsat }
  }
}

/**
 * Looks just at the given hours, so a desk booked for the morning doesn't stop one for the
 * afternoon.
 */
function hasDesk({ book, places }: Organisation, { id }: Person, start: number, end: number) {
  return book
    .ofPeople([id], start, end)
    .flatMap(({ details }) => places.some(details.locations))
    .some(({ resourcetypes }) => resourcetypes.includes(RESOURCE.desk))
}
