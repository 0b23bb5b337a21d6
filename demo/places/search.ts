/*
 * Answers a place search in pages and explains each hit with tags and reasons of nearness. The
 * request's times become a span, and the colleagues' bookings in that span become neighbours. A
 * new search joins the user's filters with derived ones, tests the bookable places against both
 * and sorts what fits. Only the ordered ids, the derived filters and the summary are stored under
 * the search id; tags and reasons are worked out anew for each page from the current bookings.
 */
import {
  ATTENDEE_LOCATION,
  LOCATION_CATEGORIES,
  NEAR_LOCATION_TYPES,
  type NearLocationType,
} from '@/core/codes'
import type { LocationSearchReply } from '../../src/core/records/places/locationSearch'
import { DAY, startOfDay } from '../dates'
import { Fields, parseJson, type Call } from '../endpoint'
import { forms } from '../settings/forms'
import { isZone, toInstant } from '../zones'
import type { FloorPlan } from './floorPlans'
import { RESOURCE } from './placeFields'
import { fitsFilters } from './placeFilter'
import { mayBook, type Place } from './places'

/**
 * `tagsFor` returns these ids, and `tags` holds the name and colours for each of them.
 */
export const TAGS = {
  usuallyFree: '596c4055-dff0-4fea-ae88-ed0b7fe22d8e',
  yourChoice: '1b3287f1-cc8a-4f24-bd65-79ce46f1f710',
  colleagues: 'b2402de0-8fc9-44ad-b252-792a10c90073',
  shared: '0ebf72a3-0627-401f-bed9-57c754e1df19',
}

export const tags = [
  { tagid: TAGS.yourChoice, name: 'Your usual choice', color: '#D8EDEE', textcolor: '#0A4F53' },
  { tagid: TAGS.colleagues, name: 'Near your colleagues', color: '#E6E1F7', textcolor: '#3D3387' },
  { tagid: TAGS.usuallyFree, name: 'Usually free', color: '#FFE9C7', textcolor: '#5C3B00' },
  { tagid: TAGS.shared, name: 'Already heated and lit', color: '#DDEFDC', textcolor: '#245223' },
]

/** A search result. It stays the same during paging, whatever is booked meanwhile. */
export interface FoundPlaces {
  /** Place ids, in result order. */
  ids: number[]
  calculatedfilters: LocationSearchReply['calculatedfilters']
  /** The building or group in which all of them lie, if the search was limited to one. */
  summary: string
}

/** How many search results are cached for paging. */
const KEPT_SEARCHES = 200

/** The places that somebody may book and that fit their filters, the free ones first, in pages. */
export function searchPlaces(call: Call): LocationSearchReply {
  const { organisation, body } = call
  const { searches, places } = organisation
  const span = appointmentSpan(call, body.record('appointmentdata'))
  const nearby = placesOfColleagues(call, span)
  const asked = body.text('searchid')
  // Pages count from 0, and page 0 starts a new search even if an id is sent. A later page with an
  // unknown id also gets a new search, and then `offset` falls back to 0.
  const known = body.number('pagenumber') ? searches.get(asked) : undefined
  const searchid = known ? asked : crypto.randomUUID()
  const found = known ?? findPlaces(call, span, nearby)
  searches.set(searchid, found)
  // Keys come in insertion order, and storing a known id again doesn't move it. The entry dropped
  // is therefore the one created first, not the one paged least recently. A call adds at most one
  // entry, so dropping one is enough.
  const [oldest] = searches.keys()
  if (oldest && searches.size > KEPT_SEARCHES) searches.delete(oldest)

  const size = body.number('pagesize') || 10
  const offset = known ? body.number('pagenumber') * size : 0
  return {
    locations: places.some(found.ids.slice(offset, offset + size)).map((place) => ({
      locationid: place.id,
      tags: tagsFor(call, place, span),
      near: reasonsNear(call, place, nearby),
    })),
    searchid,
    totallocationcount: found.ids.length,
    calculatedfilters: found.calculatedfilters,
    calculatedform: {},
    locationsummary: { Text: found.summary || 'Anything', HasCommonLocation: !!found.summary },
  }
}

function findPlaces(call: Call, span: Span, nearby: Neighbour[]): FoundPlaces {
  const { organisation, body, person } = call
  const appointment = body.record('appointmentdata')
  // The user's filters arrive as JSON text, keyed by form id; only those of the requested form
  // count.
  const chosen = new Fields(
    new Fields(parseJson(body.text('currentuserfilters'))).raw(String(body.number('formid'))),
  )
  const kinds: number[] = forms.find(({ id }) => id === body.number('formid'))?.resourcetypes ?? []
  const calculatedfilters = deriveFilters(call, appointment, chosen, kinds)
  // Keyed by name like the user's own filters, so that `fitsFilters` can test both.
  const calculated = new Fields(
    Object.fromEntries(calculatedfilters.map(({ name, value }) => [name, value])),
  )

  const buildings = body.numbers('buildings')
  const scope = body.number('scope')
  // A resource type filter set by the user takes the place of the form's own types. A form that is
  // unknown or has no types sets no limit.
  const fitting = organisation.places
    .bookable()
    .filter(
      (place) =>
        mayBook(place, person.groups) &&
        fitsFilters(place, chosen) &&
        fitsFilters(place, calculated) &&
        (chosen.list('resourcetypefilter').length ||
          !kinds.length ||
          place.resourcetypes.some((kind) => kinds.includes(kind))) &&
        (!buildings.length || buildings.some((id) => place.pids.includes(id))) &&
        (!scope || place.pids.includes(scope)),
    )
  const taken = heldPlaces(call, fitting, span, appointment.text('reservationId'))
  const rows = fitting.map((place) => ({
    place,
    isFree: !taken.has(place.id),
    near: reasonsNear(call, place, nearby).length,
  }))
  const direction = body.number('sortdirection') ? -1 : 1
  // A free place with no colleague near still precedes a taken one with three. The sort direction
  // turns only the last comparison, so it never moves taken places to the front.
  rows.sort(
    (a, b) =>
      Number(b.isFree) - Number(a.isFree) ||
      b.near - a.near ||
      direction * compareBy(body.number('sortorder'), a.place, b.place),
  )
  const limits = [
    // A set, because the buildings are also in the calculated filter.
    ...new Set([
      ...buildings,
      ...(scope ? [scope] : []),
      ...chosen.numbers('locationfilter'),
      ...calculated.numbers('locationfilter'),
    ]),
  ]
  // A limit that lies within another limit is dropped. With Harbour House and its Floor 2, only
  // Harbour House remains and names the summary; two unrelated buildings leave it empty.
  const [limit, ...others] = organisation.places
    .some(limits)
    .filter(({ pids }) => !pids.some((id) => limits.includes(id)))
  const summary = limit && !others.length ? limit.name : ''
  return { ids: rows.map(({ place }) => place.id), calculatedfilters, summary }
}

/** Filters inferred from the booking and the user, except those that they have set or dismissed. */
function deriveFilters(
  { organisation, body, person }: Call,
  appointment: Fields,
  chosen: Fields,
  kinds: number[],
) {
  const derived: LocationSearchReply['calculatedfilters'] = []
  // Hosts count as well. One person alone needs no filter, and neither does a search in which the
  // user has set a capacity.
  const seats = attendeesIn(appointment).filter(
    (attendee) => attendee.number('physicallocation') !== ATTENDEE_LOCATION.REMOTE,
  ).length
  if (seats > 1 && !chosen.number('seatingCapacity')) {
    const reason = `${seats} people will be in the room.`
    derived.push({ name: 'seatingCapacity', value: seats, reason })
  }
  const home = organisation.places.get(person.preferences.workingoffice ?? 0)
  const isNarrowed = [body.list('buildings'), chosen.list('locationfilter')].some(
    (list) => list.length,
  )
  // The home office is suggested only if it contains something of the form's resource types. A
  // form without types thus never leads to this filter.
  const isAtHome = organisation.places
    .inside(home?.id ?? 0)
    .some(({ resourcetypes }) => resourcetypes.some((kind) => kinds.includes(kind)))
  if (home && isAtHome && !isNarrowed && !body.number('scope')) {
    const reason = `You mostly work in ${home.name}.`
    derived.push({ name: 'locationfilter', value: [home.id], reason })
  }
  const buildings = organisation.places.some(body.numbers('buildings'))
  if (buildings.length) {
    const reason = `You began with ${buildings.map(({ name }) => name).join(', ')}.`
    derived.push({ name: 'locationfilter', value: buildings.map(({ id }) => id), reason })
  }
  // Dismissal goes by filter name, so ignoring `locationfilter` drops it whether it came from the
  // home office or from the buildings.
  const ignored = body.list('ignoredcalculatedfilters').map(String)
  return derived.filter(({ name }) => !ignored.includes(name))
}

export interface Span {
  from: number
  to: number
}

/** The requested time span as instants, from the request's wall-clock times. */
export function appointmentSpan({ session }: Call, appointment: Fields): Span {
  // An unknown zone falls back to that of the session. The zone matters: 09:00 in June is 13:00
  // UTC in New York, but 08:00 UTC in London.
  const asked = appointment.text('timezone')
  const zone = isZone(asked) ? asked : session.zone
  return {
    from: toInstant(appointment.time('startDate'), zone),
    to: toInstant(appointment.time('endDate'), zone),
  }
}

function attendeesIn(appointment: Fields) {
  return ['hosts', 'requiredattendees', 'optionalattendees'].flatMap((list) =>
    appointment.records(list),
  )
}

export function heldPlaces({ organisation }: Call, places: Place[], span: Span, except?: string) {
  const ids = places.map(({ id }) => id)
  return organisation.book.taken(ids, span.from, span.to, except)
}

/** 1: by seats, 2: by name; otherwise by id. */
function compareBy(order: number, a: Place, b: Place) {
  if (order === 1) return Number(a.values.seatingCapacity) - Number(b.values.seatingCapacity)
  // Numeric collation puts Room 2 before Room 10.
  if (order === 2) return a.name.localeCompare(b.name, 'en', { numeric: true })
  return a.id - b.id
}

/**
 * One entry per person and booked place, so somebody with two bookings can count twice in the
 * sorting by nearness.
 */
interface Neighbour {
  userid: number
  place: Place
}

/** The places booked by the colleagues that the user wants to be near. */
function placesOfColleagues({ organisation, body }: Call, { from, to }: Span): Neighbour[] {
  const members = body
    .numbers('neargroups')
    .flatMap((id) => organisation.groups.get(id)?.members ?? [])
  // The set keeps a person who is named directly and is also a group member from being counted
  // twice.
  return [...new Set([...body.numbers('near'), ...members])].flatMap((userid) =>
    organisation.book
      .ofPeople([userid], from, to)
      .flatMap(({ details }) => organisation.places.some(details.locations))
      .map((place) => ({ userid, place })),
  )
}

function reasonsNear(call: Call, place: Place, nearby: Neighbour[]) {
  return nearby.flatMap(({ userid, place: other }) => {
    const reason = sharedGround(call, place, other)
    return reason ? { userid, reason } : []
  })
}

function sharedGround({ organisation }: Call, a: Place, b: Place): NearLocationType | undefined {
  const { places } = organisation
  const { ZONE, FLOOR, BUILDING } = LOCATION_CATEGORIES
  const shares = (category: typeof ZONE | typeof FLOOR | typeof BUILDING) => {
    const group = places.groupOf(a, category)
    // Groups are compared as objects, which works because `Places` hands out the same object for
    // an id. The check for a missing group keeps two places without a zone from sharing one.
    return !!group && group === places.groupOf(b, category)
  }
  // The order runs from narrow to wide. Two desks in one zone also share a floor and a building,
  // and only the zone should be reported.
  if (a === b) return NEAR_LOCATION_TYPES.LOCATION
  if (shares(ZONE)) return NEAR_LOCATION_TYPES.ZONE
  if (shares(FLOOR)) return NEAR_LOCATION_TYPES.FLOOR
  return shares(BUILDING) ? NEAR_LOCATION_TYPES.BUILDING : undefined
}

/** The ids of the recommendation tags that apply to a place at that time. */
export function tagsFor({ organisation, person }: Call, place: Place, { from, to }: Span) {
  const { book, places } = organisation
  const isMine = ({ details }: { details: { attendees: { userid: number }[] } }) =>
    details.attendees.some(({ userid }) => userid === person.id)
  const lately = book.holders([place.id], from - 14 * DAY, from)
  const zone = places.groupOf(place, LOCATION_CATEGORIES.ZONE)
  // Includes the place itself. A place outside any zone gets an empty list, and so neither the
  // colleagues tag nor the shared one.
  const inZone = zone ? places.inside(zone.id).map(({ id }) => id) : []
  const neighbours = book.holders(inZone, from, to)
  const colleagues = [...organisation.groups.values()]
    .filter(({ members }) => members.includes(person.id))
    .flatMap(({ members }) => members)
  // The user is a member of their own groups too and must be left out, or their own booking would
  // count as a colleague's.
  const ofColleagues = neighbours.filter(({ occurrence }) =>
    occurrence.details.attendees.some(
      ({ userid }) => userid !== person.id && colleagues.includes(userid),
    ),
  )
  // Only desks without a booking in the span compete, so a held desk never gets this tag nor uses
  // up one of the few positions.
  const isNearColleagues =
    place.resourcetypes.includes(RESOURCE.desk) &&
    nearestOnPlan(organisation.plans.get(place.floorplanid ?? 0), {
      among: inZone.filter((id) => !neighbours.some((hold) => hold.place === id)),
      to: ofColleagues.map((hold) => hold.place),
    }).includes(place.id)
  // The limits are at least two of the user's own bookings in the last 14 days, bookings on at
  // most two different days in that time, and at least three bookings in the zone during the span.
  return [
    lately.filter(({ occurrence }) => isMine(occurrence)).length > 1 && TAGS.yourChoice,
    isNearColleagues && TAGS.colleagues,
    new Set(lately.map(({ from }) => startOfDay(from))).size < 3 && TAGS.usuallyFree,
    neighbours.length > 2 && TAGS.shared,
  ].filter((tag) => typeof tag === 'string')
}

/** How many desks of a zone count as near somebody's colleagues. */
const NEAREST = 2

/** The `NEAREST` places of `among` that are closest on the plan to any place of `to`. */
function nearestOnPlan(
  plan: FloorPlan | undefined,
  { among, to }: Record<'among' | 'to', number[]>,
) {
  const itemsOf = (ids: number[]) =>
    plan?.items.filter(({ locationid }) => ids.includes(locationid)) ?? []
  const targets = itemsOf(to).map(({ box }) => box)
  // Without targets every distance would be Infinity, and the first desks on the plan would be
  // picked for no reason.
  if (!targets.length) return []
  // The distance is the one to the closest target: from (0, 0), targets at (3, 4) and (0, 10) give
  // 5. Equal distances keep the order of the plan.
  return itemsOf(among)
    .map(({ locationid, box }) => ({
      locationid,
      distance: Math.min(...targets.map(({ x, y }) => Math.hypot(x - box.x, y - box.y))),
    }))
    .toSorted((a, b) => a.distance - b.distance)
    .slice(0, NEAREST)
    .map(({ locationid }) => locationid)
}
