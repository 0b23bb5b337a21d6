/*
 * Answers the requests of the desk booking preferences: loading and saving wishes, working days
 * and the tree of places. The wishes come from `wishesOf`, which hands out one lasting object per
 * person, so the save handlers change it in place and later loads and planning runs see the new
 * values. The working days, home days and office hours live in `me.preferences` instead. Office
 * hours are stored as clock texts but travel as instants, so loading and `clockTime` convert in
 * opposite directions with the same time zone.
 */
import { DAY, fromIso, HOUR, MINUTE, startOfDay, timeOfDay, toIso } from '../dates'
import { ServerError, type Call, type Endpoints, type Fields } from '../endpoint'
import type { Place } from '../places/places'
import { toClock, toInstant } from '../zones'
import { ALLOW, interests, wishesOf, type DayWish } from './deskWishes'

/** How far ahead desks can be booked automatically. */
const HORIZON = 84 * DAY
/**
 * Counted in weeks, whereas HORIZON is in milliseconds.
 */
const MINIMUM_WEEKS = 2

/**
 * States of a planning run as the client receives them; 0 stands for no run at all.
 */
const RUNNING = 1
const PLANNED = 2

/** The preferences for automatic desk booking. */
export const deskWishEndpoints: Endpoints = {
  'webapi/orvanta/loadsettings': ({ organisation, me, session }) => {
    // `run` is missing until `planDesks` has started once for this person.
    const { run, review } = wishesOf(me, organisation)
    // Midnight on the wall clock of the session, so the horizon is a local date: from 2026-06-10,
    // 84 days lead to 2026-09-02.
    const today = startOfDay(toClock(Date.now(), session.zone))
    return {
      hasexistingreservations: !!run || me.id === 1,
      autobookstatus: run ? (run.isRunning ? RUNNING : PLANNED) : 0,
      minreservationperiod: MINIMUM_WEEKS,
      reservationhorizon: toIso(today + HORIZON).slice(0, 10),
      prefslastupdated: review,
      userPrefReview: review.recur ?? 0,
    }
  },

  'webapi/orvanta/loadpreferences': ({ organisation, me }) => {
    const { locations, colleagues, daysAway, interests: mask } = wishesOf(me, organisation)
    const { workingdays, startofday, endofday, workfromhome } = me.preferences
    const today = startOfDay(toClock(Date.now(), me.zone))
    // A stored clock time needs a date to become an instant, so today's is used; `clockTime` drops
    // the date again on saving.
    const at = (time: string) => toIso(toInstant(today + timeOfDay(time), me.zone))
    return {
      availableinterests: interests,
      userinterests: mask,
      availablecolleagues: [],
      userworkschedule: {
        days: workingdays,
        startofday: at(startofday),
        endofday: at(endofday),
        workfromhome,
      },
      userunavailability: daysAway,
      usercolleagues: colleagues.map((resourceid) => ({ resourceid })),
      locationpreferences: Array.from(locations, ([locationid, type]) => ({ locationid, type })),
    }
  },

  'webapi/orvanta/savepreferences': (call) => {
    // A field that the request leaves out keeps its stored value, so the client can save a single
    // section.
    const { organisation, me, body } = call
    const wishes = wishesOf(me, organisation)
    const schedule = body.record('workschedule')
    const review = body.record('reviewschedule')
    // Ids that the organisation doesn't know are dropped without an error.
    if (body.has('colleaguepreferences'))
      wishes.colleagues = body
        .records('colleaguepreferences')
        .map((colleague) => colleague.number('resourceid'))
        .filter((id) => organisation.people.has(id))
    if (body.has('holidays')) wishes.daysAway = body.numbers('holidays')
    if (body.has('interestpreferences')) wishes.interests = body.number('interestpreferences')
    // The whole map is replaced: a place missing from the request loses its own preference and
    // takes that of its parent again. If an id comes twice, the last one counts.
    if (body.has('locationpreferences'))
      wishes.locations = new Map(
        body
          .records('locationpreferences')
          .map((place) => [place.number('locationid'), place.number('type')]),
      )
    if (review.has('recur'))
      wishes.review = {
        recur: review.number('recur'),
        shouldemail: review.flag('shouldemail'),
        lastupdated: toIso(Date.now()),
      }
    // Stored as the bitmask that `planDesks` tests, with bit 0 for Sunday.
    if (schedule.has('days')) me.preferences.workingdays = schedule.number('days')
    if (schedule.has('workfromhome')) me.preferences.workfromhome = schedule.flag('workfromhome')
    for (const name of ['startofday', 'endofday'] as const)
      if (schedule.has(name)) me.preferences[name] = clockTime(schedule, name, me.zone)
    me.changed = Date.now()
    return {}
  },

  'webapi/orvanta/loaduserworkperiods': ({ organisation, me }) => {
    const { daysPerWeek, days } = wishesOf(me, organisation)
    // Before any day was saved, the length of the list carries the number of days: 5 days per week
    // give five entries with id 0.
    const workperiods = days.length
      ? days
      : Array.from({ length: daysPerWeek }, () => ({ formworkperiodid: 0 }))
    return { workperiods }
  },

  'webapi/orvanta/saveuserworkperiods': ({ organisation, me, body }) => {
    // Everything is read and checked before the wishes are touched, so a rejected count leaves
    // both the old number and the old days.
    const days = body.records('workperiods').map(readDay)
    const count = body.number('orvantadaystobook')
    if (count < 1 || count > 7) throw new ServerError('A week has one to seven days.')
    const wishes = wishesOf(me, organisation)
    wishes.daysPerWeek = count
    wishes.days = days
    return {}
  },

  'webapi/orvanta/loaduserlocationshierarchy': placeTree,
}

/**
 * A missing `selected` becomes null, meaning either, which `planDesks` treats differently from an
 * explicit no.
 */
function readDay(day: Fields): DayWish {
  return {
    dayofweek: day.number('dayofweek'),
    selected: day.has('selected') ? day.flag('selected') : null,
    type: day.number('type'),
    startsat: day.number('startsat'),
    endsat: day.number('endsat'),
  }
}

/**
 * Turns an instant into a clock text of the given zone. 09:30 is 9.5 hours, floored to "09", and
 * the remaining 30 minutes give "30", so the result is "09:30:00". Seconds are cut off.
 */
function clockTime(fields: Fields, name: string, zone: string) {
  const time = toClock(fromIso(fields.text(name)), zone) % DAY
  const part = (value: number) => String(Math.floor(value)).padStart(2, '0')
  return `${part(time / HOUR)}:${part((time % HOUR) / MINUTE)}:00`
}

/** Buildings with their floors and zones. Those in other time zones are grouped by country. */
function placeTree({ organisation, me }: Call) {
  const { places } = organisation
  const { locations } = wishesOf(me, organisation)

  // Passes the preference down the tree. `??` matters here because ALLOW is 0: a zone set to ALLOW
  // on a floor set to IGNORE must keep its own 0.
  function node(place: Place, inherited: number): object {
    const type = locations.get(place.id) ?? inherited
    // Keeps the direct children, whose first parent id is this place; deeper ones are added by the
    // recursion, so none appears twice.
    const children = places
      .inside(place.id)
      .filter(({ category, pids }) => category && pids[0] === place.id)
      .map((child) => node(child, type))
    return {
      locationId: place.id,
      address: place.name,
      type,
      hasChildren: children.length > 0,
      children,
    }
  }
  const buildings = places.buildings()
  const abroad = buildings.filter(({ zone }) => zone !== me.zone)
  // A set gives each country one heading, in the order of its first building.
  const countries = new Set(abroad.map(countryOf))
  return [
    ...buildings.filter(({ zone }) => zone === me.zone).map((place) => node(place, ALLOW)),
    ...[...countries].map((address) => ({
      locationId: 0,
      address,
      // A country heading can't be chosen, so it has no preference to count.
      type: null,
      hasChildren: true,
      children: abroad
        .filter((place) => countryOf(place) === address)
        .map((place) => node(place, ALLOW)),
    })),
  ]
}

function countryOf({ address }: Place) {
  // Buildings without an address share a heading with an empty name.
  return address?.levels[0] ?? ''
}
