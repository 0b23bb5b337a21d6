/*
 * Fills the days around today with bookings, all drawn from the one random source that is passed
 * in. Normally each day goes person by person for desks and parking, and then room by room for
 * meetings. For a large organisation it enters a thousand bookings a day for people picked by id
 * instead. Everything goes through one planner, and times are clock times of the place that is
 * booked.
 */
import { DAY, HOUR, MINUTE } from '../dates'
import type { Organisation } from '../organisation'
import type { Person } from '../people/people'
import { RESOURCE } from '../places/placeFields'
import { mayBook, type Place } from '../places/places'
import type { Random } from '../random'
import { isYoung } from '../places/youngSites'
import { LONDON } from '../zones'
import { isWeekend, Planner } from './planner'

/** Books desks, parking and meetings for everybody else on the days around today. */
export function fillHouse(organisation: Organisation, random: Random, scale: boolean) {
  const planner = new Planner(organisation)
  const last = planner.today + (scale ? 5 : 12) * DAY
  for (let day = planner.today - 5 * DAY; day <= last; day += DAY) {
    // Weekends stay empty, except when today is one, so that today is filled on whatever day the
    // demo runs.
    if (day !== planner.today && isWeekend(day)) continue
    if (scale) fillLargeDay(planner, organisation, random, day)
    else fillDay(planner, organisation, random, day)
  }
}

function fillDay(planner: Planner, organisation: Organisation, random: Random, day: number) {
  const places = organisation.places
    .bookable()
    .filter((place) => mayBook(place, []) && !isYoung(organisation.places, place))
  const desks = ofKind(places, RESOURCE.desk)
  const bays = ofKind(places, RESOURCE.parking)
  const people = [...organisation.people.values()].filter(({ isContact }) => !isContact)
  // These sit together, so that the first person has somebody nearby.
  const neighbours = people.slice(1, 12).filter(({ zone }) => zone === LONDON)
  // Matches desks 4.100 to 4.111. It stops short of 4.112 and 4.113, which are booked by name in
  // the first person's plan.
  const quietZone = desks.filter(({ name }) => /^4\.1(0\d|1[01])$/.test(name))

  // The first person is left out, as that calendar is planned separately.
  for (const person of people.slice(1)) {
    const seat = neighbours.indexOf(person)
    // Somebody who is no neighbour has seat -1, which finds no desk, and so falls through to the
    // draw: a 45 % chance of a desk in their own zone. The same happens to neighbours once the
    // quiet zone has run out of desks.
    const desk = quietZone[seat] ?? (random.chance(0.45) ? random.pick(near(desks, person)) : null)
    if (!desk) continue
    bookAlone(person, desk, random.pick(['08:30', '09:00', '13:00']), '17:30')
    if (person.zone === LONDON && random.chance(0.25)) {
      bookAlone(person, random.pick(bays), '08:00', '18:00')
    }
  }

  for (const room of ofKind(places, RESOURCE.meetingRoom)) {
    // The first nine people are not drawn for these meetings. The others only meet in rooms of
    // their own zone.
    const invited = people.slice(9).filter(({ zone }) => zone === room.zone)
    for (const hour of random.sample([9, 10, 11, 13, 14, 15, 16], 3)) {
      // The first one drawn is the host and the rest are guests. A zone without people yields no
      // host, and the meeting is dropped.
      const [host, ...guests] = random.sample(invited, 2 + random.below(4))
      if (!host) continue
      const start = planner.at(day, `${hour}:${random.pick(['00', '30'])}`, room.zone)
      planner.enter({
        start,
        end: start + random.pick([30, 45, 60, 90]) * MINUTE,
        zone: room.zone,
        host: host.id,
        guests: guests.map(({ id }) => id),
        locations: [room.id],
        checkedIn: true,
        details: { subject: random.pick(subjects) },
      })
    }
  }

  function bookAlone(person: Person, place: Place, from: string, to: string) {
    planner.enter({
      start: planner.at(day, from, place.zone),
      end: planner.at(day, to, place.zone),
      zone: place.zone,
      host: person.id,
      locations: [place.id],
      checkedIn: random.chance(0.8),
    })
  }
}

function ofKind(places: Place[], kind: number) {
  return places.filter(({ resourcetypes }) => resourcetypes.includes(kind))
}

function near(places: Place[], { zone }: Person) {
  return places.filter((place) => place.zone === zone)
}

function fillLargeDay(planner: Planner, organisation: Organisation, random: Random, day: number) {
  const places = organisation.places.bookable().filter((place) => mayBook(place, []))
  // Draws an id directly, without looking the person up. This relies on ids without gaps: with
  // 1000 people it gives 20 to 969.
  const someone = () => 20 + random.below(organisation.people.size - 50)
  // Counts down by what `enter` returns, so an attempt that yields no occurrence is not counted
  // and another is made. The loop stops at exactly 0, which works because an entry without
  // recurrence stands for one occurrence at most.
  for (let left = 1000; left;) {
    const place = random.pick(places)
    const start = planner.at(day, `${8 + random.below(9)}:00`, place.zone)
    const entered = planner.enter({
      start,
      end: start + HOUR,
      zone: place.zone,
      host: someone(),
      guests: Array.from({ length: random.below(4) }, someone),
      locations: [place.id],
      details: { subject: random.pick(subjects) },
    })
    left -= entered.length
  }
}

export const subjects = [
  'Sprint planning',
  'Interview',
  'Grant proposal',
  'Exhibition layout',
  'Supplier talk',
  'Reading group',
  'Budget check-in',
  'Prototype review',
  'Onboarding',
  'Retrospective',
  'Press briefing',
  'Thesis supervision',
  'Board preparation',
  'Roadmap',
  'Sound test',
  'Translation round',
]
