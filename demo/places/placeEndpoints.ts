/*
 * Serves the place views and the endpoints for place details, search, availability, floor plans
 * and occupancy. Endpoints read their parameters from the call's body, look up places in the
 * caller's organisation and shape them for the wire. Times arrive as clock times and go through
 * toInstant before bookings are compared; times of bookings go back through toClock and toWire.
 * Availability for groups and for floor plans shares countFree, which, like searchByName, narrows
 * places by booking rights and filters before it asks heldPlaces which of them are taken.
 */
import { LOCATION_CATEGORIES } from '@/core/codes'
import type { OccupancyBand } from '../../src/core/records/places/occupancy'
import { DAY, startOfDay, toIso, toWire } from '../dates'
import { Fields, notFound, parseJson, type Call, type Endpoints } from '../endpoint'
import { plainLetters } from '../plainLetters'
import type { Views } from '../views'
import { toClock, toInstant, zoneOf } from '../zones'
import { planPosition } from './floorPlans'
import { placeFields, resourceTypes, RESOURCE } from './placeFields'
import { fitsFilters } from './placeFilter'
import { compactPlace, placeRecord } from './placeRecord'
import { isHidden, mayBook, type Place } from './places'
import { appointmentSpan, heldPlaces, searchPlaces, tags, tagsFor } from './search'

/**
 * Ranges rise from 0 to 80 in steps of 20. The closing map gives all bands the same off_colour.
 */
const occupancyBands: OccupancyBand[] = [
  { range: 0, bg_colour: '#E3F1E4', on_colour: '#2A7D3F', txt_colour: '#1D5A2D', message: 'Quiet' },
  { range: 20, bg_colour: '#E3F1E4', on_colour: '#2A7D3F', txt_colour: '#1D5A2D', message: 'Calm' },
  {
    range: 40,
    bg_colour: '#FFF0D6',
    on_colour: '#A86400',
    txt_colour: '#6B4000',
    message: 'Lively',
  },
  { range: 60, bg_colour: '#FFF0D6', on_colour: '#A86400', txt_colour: '#6B4000', message: 'Busy' },
  { range: 80, bg_colour: '#FBE2DE', on_colour: '#B42318', txt_colour: '#7F1A12', message: 'Full' },
].map((band) => ({ ...band, off_colour: '#B9C3CF' }))

export const placeViews: Views = {
  buildings: ({ organisation }) =>
    organisation.places.buildings().map(({ id, name, address }) => ({
      locationid: id,
      name,
      address: address?.text,
    })),
  // Copies the bands, so that changing an answer can't change the shared table.
  buildingoccupancysettings: () => occupancyBands.map((band) => ({ ...band })),
  locationfieldsettingandrestype: (call) =>
    visiblePlaces(call).map((at) => ({ ...compactPlace(at, true) })),
  locationfieldsettingandrestypebasic: (call) =>
    visiblePlaces(call).map((at) => ({ ...compactPlace(at, false) })),
}

/** Groups, the places that the user may book, and hidden places (which are flagged as hidden). */
function visiblePlaces({ organisation, person }: Call) {
  return organisation.places
    .list()
    .filter((place) => place.category || isHidden(place) || mayBook(place, person.groups))
}

export const placeEndpoints: Endpoints = {
  'Services/LocationsWS.svc/GetLocations': ({ organisation, body, url }) =>
    organisation.places
      .some(body.numbers('locationids'))
      .map((place) => placeRecord(place, organisation.places, url.origin)),
  'Services/LocationsWS.svc/LoadGroupsList': ({ organisation, url }) =>
    organisation.places
      .list()
      .filter(({ category }) => category)
      .map((place) => placeRecord(place, organisation.places, url.origin))
      .toSorted((a, b) => a.displayorder - b.displayorder),
  'Services/LocationsWS.svc/GetResourceTypes': () => resourceTypes,
  'Services/LocationsWS.svc/GetAllTags': () => tags,
  'Services/LocationsWS.svc/QueryLocationInfo': searchPlaces,
  'Services/LocationsWS.svc/RequeryTags': (call) => {
    // One span serves all the requested places, so their tags describe the same appointment.
    const span = appointmentSpan(call, call.body)
    return call.organisation.places
      .some(call.body.numbers('locations'))
      .map((place) => ({ locationid: place.id, tags: tagsFor(call, place, span), near: [] }))
  },
  'Services/LocationsWS.svc/SearchLocations6': searchByName,
  'Services/LocationsWS.svc/GetSearchTerms': ({ organisation, body }) => {
    // A district or a street resolves to the names of the buildings there.
    const search = plainLetters(body.text('search'))
    // Both sides go through plainLetters, so they are compared in the same simplified form. The
    // address text and its levels are joined, and a match in either returns the building's name.
    return organisation.places
      .buildings()
      .filter(({ address }) =>
        plainLetters([address?.text, ...(address?.levels ?? [])].join(' ')).includes(search),
      )
      .map(({ name }) => name)
  },

  'Services/ReservationsWS.svc/GetReservationTimesByLocationIds': (call) => {
    const { organisation, body } = call
    const zone = zoneOf(call)
    // The request's clock times are read in the caller's zone, and the answer is converted back to
    // that same zone. The from and to inside the map below are those of the hold and hide these
    // two.
    const from = toInstant(body.time('startDate'), zone)
    const to = toInstant(body.time('endDate'), zone)
    return organisation.book
      .holders(body.numbers('locationIds'), from, to)
      .map(({ place, from, to, occurrence }) => ({
        locationid: place,
        reservationid: occurrence.reservation.id,
        occurrencedate: toWire(toClock(occurrence.date, zone)),
        occurrenceprepstart: toWire(toClock(from, zone)),
        occurrencecleanupend: toWire(toClock(to, zone)),
      }))
  },
  'Services/LocationsWS.svc/GetLocationGroupsAvailability': (call) => {
    const { body } = call
    const span = {
      from: toInstant(body.time('startdate'), zoneOf(call)),
      to: toInstant(body.time('enddate'), zoneOf(call)),
    }
    const filters = body.json('userfilters')
    // With 10 fitting places of which 3 are taken, a group is answered with free 7, total 10 and
    // available true.
    return body.numbers('locationgroupids').map((locationid) => {
      const { free, all } = countFree(call, locationid, span, filters)
      return { locationid, available: free > 0, free, total: all }
    })
  },
  'webapi/locations/floorplanladderavailability': (call) => {
    const { body } = call
    const span = {
      from: toInstant(body.time('from'), zoneOf(call)),
      to: toInstant(body.time('to'), zoneOf(call)),
    }
    // The filters arrive as JSON text within the body, so they are parsed and wrapped in Fields,
    // the form that countFree expects.
    const filters = new Fields(parseJson(body.text('jsonfilter')))
    // Returns just the ids that still have a free place. The reservation id goes along as the
    // exception, for a booking that is being changed.
    return body
      .numbers('checkfloorplanids')
      .filter((id) => countFree(call, id, span, filters, body.text('reservationid')).free > 0)
  },
  'Services/FloorplansWS.svc/LoadByFloorplanId': ({ organisation, body, url }) => {
    const plan = organisation.plans.get(body.number('floorplanid'))
    if (!plan) throw notFound('There is no such plan.')
    const value = `${url.origin}/webapi/Image/plans/${plan.id}`
    return {
      items: plan.items.map(planPosition),
      fields: [{ fieldname: 'floorplanRawFile', value }],
    }
  },
  'webapi/reservations/buildingsoccupancy': (call) => {
    const { organisation, body } = call
    const first = startOfDay(body.time('datefrom'))
    // The end date is exclusive: the 1st to the 4th gives 3 days. Equal or reversed dates still
    // give one day, and 62 is the upper limit.
    const days = Math.min(Math.max(1, (startOfDay(body.time('dateto')) - first) / DAY), 62)
    return organisation.places.some(body.numbers('locationids')).map((building) => ({
      locationid: building.id,
      occupancies: Array.from({ length: days }, (_, index) => {
        // A day is kept as clock time without a zone; occupancyOf turns it into instants in the
        // building's own zone, so buildings in different zones each get their local day.
        const day = first + index * DAY
        return { date: toIso(day), buildingoccupancy: occupancyOf(call, building, day) }
      }),
    }))
  },
}

/** How many of a building's desks are booked on a day, in per cent. */
function occupancyOf({ organisation }: Call, building: Place, day: number) {
  const { places, book } = organisation
  const desks = places
    .inside(building.id)
    .filter(({ resourcetypes }) => resourcetypes.includes(RESOURCE.desk))
  // Both midnights are converted separately, so a day on which the clocks change is covered in
  // full, though it lasts 23 or 25 hours.
  const from = toInstant(day, building.zone)
  const holds = book.holders(
    desks.map(({ id }) => id),
    from,
    toInstant(day + DAY, building.zone),
  )
  // The set counts a desk once, however many bookings it has that day. With 3 of 8 desks taken the
  // result is 38; without desks it is 0, which avoids dividing by zero.
  const taken = new Set(holds.map(({ place }) => place))
  return desks.length ? Math.round((100 * taken.size) / desks.length) : 0
}

/**
 * Counts the places inside a group that the user may book and that fit the filters, and how many
 * of them are free in the span. The subtraction holds because heldPlaces is asked about these
 * candidates alone.
 */
function countFree(
  call: Call,
  group: number,
  span: { from: number; to: number },
  filters: Fields,
  except?: string,
) {
  const candidates = call.organisation.places
    .inside(group)
    .filter((place) => mayBook(place, call.person.groups) && fitsFilters(place, filters))
  const taken = heldPlaces(call, candidates, span, except)
  return { all: candidates.length, free: candidates.length - taken.size }
}

/** The older search, by name and filters, in pages of fifty. */
function searchByName(call: Call) {
  const { organisation, body, person, url } = call
  const { places } = organisation
  // The search may be absent, a single name or a list; all three become a list. An empty list sets
  // no condition on names.
  const names = [body.raw('search') ?? []].flat().map((name) => plainLetters(String(name)))
  const span = {
    from: toInstant(body.time('from'), zoneOf(call)),
    to: toInstant(body.time('to'), zoneOf(call)),
  }
  const only = body.numbers('includelocationids')
  const skip = body.numbers('skiplocationids')
  const fitting = places.bookable().filter((place) => {
    // A name may also match one of the places in pids, so searching for a building's name can find
    // the rooms in it.
    const found = [place, ...places.some(place.pids)].map(({ name }) => plainLetters(name))
    return (
      mayBook(place, person.groups) &&
      !skip.includes(place.id) &&
      (!only.length || only.includes(place.id)) &&
      (!names.length || names.some((name) => found.some((part) => part.includes(name)))) &&
      fitsFilters(place, body.json('filters'))
    )
  })
  // A start of 0 means that no period applies: the bookings aren't consulted, and every fitting
  // place counts as free.
  const taken = span.from ? heldPlaces(call, fitting, span, body.text('reservationid')) : new Set()
  const free = fitting.filter(({ id }) => !taken.has(id))
  const start = body.number('startIndex')
  // Taken places are removed before the page is cut, so pages are full until the last. With 120
  // free places, startIndex 50 returns Index 100 and More true; startIndex 100 returns the last
  // 20, Index 120 and More false.
  const page = free.slice(start, start + 50)
  return {
    Locations: page.map((place) => {
      // Field values are reduced to id and value, because LocationFields below sends the
      // definitions once for the whole page.
      const { fields, ...record } = placeRecord(place, places, url.origin)
      return { ...record, fieldsValues: fields.map(({ id, value }) => ({ id, value })) }
    }),
    LocationFields: placeFields,
    Index: start + page.length,
    More: start + page.length < free.length,
    ShowMap: page.some((place) => places.groupOf(place, LOCATION_CATEGORIES.BUILDING)?.address),
  }
}
