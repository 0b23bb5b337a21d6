import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  LOCATION_CATEGORIES,
  PRIVACY_LEVELS,
  RESERVATION_TYPE_FLAGS,
} from '@/core/codes'
import { fromIso, toIso } from '../dates'
import type { Endpoints } from '../endpoint'
import { mayBook } from '../places/places'
import { attendeeRecord } from './occurrenceRecord'
import { readerOf } from './readEndpoints'

/** Ready-made reservations for a day: free places, those near the wanted people first. */
export const suggestionEndpoints: Endpoints = {
  'webapi/reporting/do/quickdaysuggestions': (call) => {
    const { organisation, body, person } = call
    const { places, book, groups } = organisation
    const from = fromIso(body.text('startdate'))
    const to = fromIso(body.text('enddate'))
    if (to <= from) return { suggestions: [] }
    const kinds = body.numbers('resourcetypeids')
    const wanted = body.record('people')
    const colleagues = [
      ...wanted.numbers('userids'),
      ...wanted.numbers('collabgroups').flatMap((id) => groups.get(id)?.members ?? []),
    ].filter((id) => id !== person.id)

    const fitting = body
      .numbers('buildingids')
      .flatMap((id) => places.inside(id))
      .filter((place) => mayBook(place, person.groups))
      .filter(({ resourcetypes }) => resourcetypes.some((kind) => kinds.includes(kind)))
    const taken = book.taken(
      fitting.map(({ id }) => id),
      from,
      to,
    )
    const candidates = fitting
      .filter(({ id }) => !taken.has(id))
      .map((place) => {
        const around =
          places.groupOf(place, LOCATION_CATEGORIES.ZONE) ??
          places.groupOf(place, LOCATION_CATEGORIES.FLOOR)
        const neighbours = places.inside(around?.id ?? 0).map(({ id }) => id)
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

    return {
      suggestions: candidates.slice(0, 5).map(({ place, nearby }) => ({
        suggestionid: `${place.id}-${from}`,
        reservationsuggestion: {
          subject: '',
          locations: [place.id],
          services: [],
          categories: [],
          orders: [],
          privacy: PRIVACY_LEVELS.PUBLIC,
          reservationtype: RESERVATION_TYPE_FLAGS.RESERVATION,
          startdate: toIso(from),
          enddate: toIso(to),
          attendees: [
            attendeeRecord(
              {
                userid: person.id,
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
        },
        nearby,
      })),
    }
  },
}
