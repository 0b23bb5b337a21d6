/*
 * Turns a day and a building into a reservation that is ready to book. `spanOn` works out the
 * hours to search, the server proposes reservations for them, and `reservationOf` converts each
 * proposal before the rules judge it. The attendees' contacts have to be loaded before that
 * conversion, because it reads them from the cache. Without a place, a usable span or a proposal
 * that passes, the result is undefined, whereas a failed request rejects.
 */
import { RULE_TYPES } from '@/core/codes'
import { isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import {
  parseServerDate,
  toServerIsoString,
  toZoneWallClock,
  zonedWallClockToUtc,
} from '@/core/dates/dates'
import { calculateTimeSlotUtil } from '@/core/dates/timeSlots'
import { loadReservationSuggestions, type SentOccurrence } from '@/core/endpoints/reservations'
import { isPersonalResourceType } from '@/core/places/locationFields'
import type { BookingFormDefinition } from '@/core/records/bookingForm'
import type { ColleagueBuilding } from '@/core/records/people/colleagueBuilding'
import {
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { groupIdsOf } from '@/core/records/people/user'
import { useContactsStore } from '@/people/contactsStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { passOverOptional } from '@/scripts/ruleFailure'
import { runRules } from '@/scripts/runRules'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useServerClockStore } from '@/session/serverClockStore'

export interface Suggestion {
  reservation: ReservationOccurrence
  nearby: { userid: number; locationid: number }[]
  /** The building's IANA time zone. */
  zone: string
}

/** The first of the server's suggestions for a day that passes the administrators' rules. */
export async function findSuggestion(
  form: BookingFormDefinition,
  date: WallClock,
  building: number,
  colleagues: ColleagueBuilding | undefined,
  ended: AbortSignal,
): Promise<Suggestion | undefined> {
  const place = await useLocationInfoStore().loadById(building)
  if (!place) return undefined
  const settings = useSettingsStore()
  const timezone = place.timezone ?? useAuthkitStore().timezone ?? ''
  // `timezone` is the key the reservation itself carries, while the conversions need the zone that
  // `tz_map` gives for it. A key without an entry falls back to the device's zone.
  const zone = settings.tz_map[timezone] ?? useAuthkitStore().device_tz_iana
  const span = spanOn(form, date, zone)
  if (!span) return undefined

  const { suggestions } = await loadReservationSuggestions({
    resourcetypeids: form.resourcetypes,
    ...span,
    buildingids: [building],
    people: {
      userids: colleagues?.users ?? [],
      collabgroups: colleagues?.groups.map(({ collabgroupid }) => collabgroupid) ?? [],
    },
  })
  // Returning an empty array inside `flatMap` drops attendees without a user id.
  const people = (suggestions ?? []).flatMap(({ reservationsuggestion: { attendees } }) =>
    (attendees ?? []).flatMap(({ userid }) => userid ?? []),
  )
  await useContactsStore().getContactsByIds([...new Set(people)])

  // Judged one after another in the server's order, so the rules don't run for proposals after the
  // first that passes.
  for (const { id, reservationsuggestion, nearby } of suggestions ?? []) {
    const reservation = reservationOf({ id, ...reservationsuggestion }, timezone, zone)
    // Rules may mutate the reservation, so they get a copy.
    const judged = copyReservation(reservation)
    const kinds = [RULE_TYPES.INLINE, RULE_TYPES.SAVE]
    const outcome = await runRules(judged, judged.locations, kinds, passOverOptional, ended)
    // Checked before the outcome, so a result that arrives after the abort isn't used.
    if (ended.aborted) return undefined
    // Returns the untouched reservation, without what the rules changed in their copy. `book` in
    // `useSuggestedBooking` runs the rules again on a copy of its own.
    if (outcome === 'passed') return { reservation, nearby: nearby ?? [], zone }
  }
  return undefined
}

/** The time span to search. It uses the building's time zone, also to decide what is past. */
function spanOn(
  { id, workperiods, resourcetypes }: BookingFormDefinition,
  date: Date,
  zone: string,
) {
  const { startofday, endofday, timeIntervalResolution, resourceTypes } = useSettingsStore()
  const now = toZoneWallClock(useServerClockStore().utcnow, zone)
  // An `endofday` of "17:30" gives 17 and 30; a missing part counts as 0.
  const [hours = 0, minutes = 0] = endofday.split(':').map(Number)
  // `setHours` changes the date it is called on, hence the inner copy of `date`. A single personal
  // resource type in the form is enough to ask for the whole day.
  const { startTime, endTime } = calculateTimeSlotUtil(null, date, now, {
    startOfDayStr: startofday,
    endOfTheDay: new Date(new Date(date).setHours(hours, minutes, 0, 0)),
    timeIntervalResolution,
    workPeriods: workperiods,
    formId: id,
    allDay: resourcetypes.some((type) => isPersonalResourceType(type, resourceTypes)),
  })
  // A slot that starts on another day, or has no length, leaves nothing to suggest for this one.
  if (!startTime || !endTime || !isSameDate(startTime, date) || endTime <= startTime)
    return undefined
  // The times are wall clock times in the building's zone and must become UTC before they are
  // sent.
  const [startdate = '', enddate = ''] = [startTime, endTime].map((time) =>
    toServerIsoString(zonedWallClockToUtc(time, zone), true),
  )
  return { startdate, enddate }
}

/**
 * Keeps each time twice: as UTC, and as wall clock time in the building's zone. 07:00 UTC becomes
 * a `startdate` of 09:00 where the zone is two hours ahead. The fields after the spread replace
 * those of the record, so their order matters.
 */
function reservationOf(record: SentOccurrence, timezone: string, zone: string) {
  const utcstartdate = parseServerDate(record.startdate, true)
  const utcenddate = parseServerDate(record.enddate, true)
  // Only cached contacts are found here; an attendee without one keeps the `user` that came with
  // the record.
  const known = new Map(
    useContactsStore()
      .getCachedContacts((record.attendees ?? []).flatMap(({ userid }) => userid ?? []))
      // In a new booking, rules expect a user's `groups` to be ids.
      .map((user) => [user.id, { ...user, groups: groupIdsOf(user) }]),
  )
  return toTrackedReservation(
    {
      ...record,
      timezone,
      utcstartdate,
      utcenddate,
      startdate: toZoneWallClock(utcstartdate, zone),
      enddate: toZoneWallClock(utcenddate, zone),
      occurrencedate: null,
      earliestcheckin: null,
      reservationrecurrence: null,
      orders: [],
      exceptions: [],
      attendees: record.attendees?.map((attendee) => ({
        ...attendee,
        selected: true,
        user: known.get(attendee.userid) ?? attendee.user,
      })),
    },
    useSettingsStore().fields,
  )
}
