/*
 * Finds free places for a span of time and offers them as reservations that are ready to book. The
 * endpoint reads the wishes, `suggestPlaces` filters and ranks the places, and `readyMade` fills
 * in a reservation for each of the best five, to which the endpoint adds the times.
 */
import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  LOCATION_CATEGORIES,
  PRIVACY_LEVELS,
  RESERVATION_TYPE_FLAGS,
} from '@/core/codes'
import { fromIso, toIso } from '../dates'
import type { Call, Endpoints } from '../endpoint'
import { mayBook, type Place } from '../places/places'
import { attendeeRecord } from './occurrenceRecord'
import { readerOf } from './readEndpoints'

/** Ready-made reservations for a day: free places, those near the wanted people first. */
export const suggestionEndpoints: Endpoints = {
  'webapi/reporting/do/quickdaysuggestions': (call) => {
    const { body } = call
    const from = fromIso(body.text('startdate'))
    const to = fromIso(body.text('enddate'))
    // An empty or reversed span, such as 09:00 to 09:00, ends here before the book is searched.
    if (to <= from) return { suggestions: [] }
    const found = suggestPlaces(call, {
      from,
      to,
      kinds: body.numbers('resourcetypeids'),
      buildings: body.numbers('buildingids'),
      userids: body.record('people').numbers('userids'),
      collabgroups: body.record('people').numbers('collabgroups'),
    })
    return {
      suggestions: found.slice(0, 5).map(({ place, nearby }) => ({
        suggestionid: `${place.id}-${from}`,
        reservationsuggestion: {
          ...readyMade(call, place),
          startdate: toIso(from),
          enddate: toIso(to),
        },
        nearby,
      })),
    }
  },
}

interface Wish {
  /** Instants. */
  from: number
  to: number
  kinds: number[]
  buildings: number[]
  userids: number[]
  collabgroups: number[]
}

/** Free places, and who sits near them. */
export function suggestPlaces({ organisation, person }: Call, wish: Wish) {
  const { places, book, groups } = organisation
  const { from, to, kinds } = wish
  // Unknown groups add nobody. The caller is removed so that their own bookings don't draw
  // suggestions towards them. Duplicates do no harm, as the list only serves for lookups.
  const colleagues = [
    ...wish.userids,
    ...wish.collabgroups.flatMap((id) => groups.get(id)?.members ?? []),
  ].filter((id) => id !== person.id)
  // A place needs just one of the wanted kinds. Without any buildings or kinds in the wish,
  // nothing fits.
  const fitting = wish.buildings
    .flatMap((id) => places.inside(id))
    .filter((place) => mayBook(place, person.groups))
    .filter(({ resourcetypes }) => resourcetypes.some((kind) => kinds.includes(kind)))
  const taken = book.taken(
    fitting.map(({ id }) => id),
    from,
    to,
  )
  // Places with the most entries in `nearby` come first, and ties go to the lower id: places 7, 3
  // and 5 with 2, 0 and 2 entries end up as 5, 7, 3.
  return fitting
    .filter(({ id }) => !taken.has(id))
    .map((place) => {
      // The zone is the closer neighbourhood; the floor only counts for places that have no zone.
      const around =
        places.groupOf(place, LOCATION_CATEGORIES.ZONE) ??
        places.groupOf(place, LOCATION_CATEGORIES.FLOOR)
      const neighbours = places.inside(around?.id ?? 0).map(({ id }) => id)
      // There is one entry per hold and colleague, so a colleague whose meeting holds two
      // neighbouring places counts twice in the ranking.
      const nearby = book
        .holders(neighbours, from, to)
        .flatMap((hold) =>
          hold.occurrence.details.attendees
            .filter(({ userid }) => colleagues.includes(userid))
            .map(({ userid }) => ({ userid, locationid: hold.place })),
        )
      return { place, nearby }
    })
    .toSorted((a, b) => b.nearby.length - a.nearby.length || a.place.id - b.place.id)
}

/** A reservation of a place for oneself, without its times. */
export function readyMade(call: Call, place: Place) {
  // The caller is the only attendee, as a host who has already accepted and sits at the place
  // itself.
  return {
    subject: '',
    locations: [place.id],
    services: [],
    categories: [],
    orders: [],
    privacy: PRIVACY_LEVELS.PUBLIC,
    reservationtype: RESERVATION_TYPE_FLAGS.RESERVATION,
    attendees: [
      attendeeRecord(
        {
          userid: call.person.id,
          attendeetype: ATTENDEE_TYPE.HOST,
          physicallocation: ATTENDEE_LOCATION.PHYSICAL,
          locationid: place.id,
          responsetype: ATTENDEE_RESPONSE_TYPE.ACCEPTED,
          directassign: true,
          collabgroups: [],
        },
        readerOf(call),
      ),
    ],
  }
}
