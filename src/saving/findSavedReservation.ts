import { RECURRENCE_TYPES } from '@/core/codes'
import { startOfDay } from '@/core/dates/calendar'
import { convertASPNETtoDate, convertDateToASPNET, toServerIsoString } from '@/core/dates/dates'
import {
  getRecurrenceInstances,
  type SavedReservation,
  type SaveRequest,
} from '@/core/endpoints/reservationChanges'
import { loadReservationOccurrences } from '@/core/endpoints/reservations'
import { isSame } from '@/core/records/recordCopy'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { delegateAuthHeader } from '@/core/server/transport'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserStore } from '@/people/userStore'
import { ianaZone } from '@/profile/ianaZone'
import { loadOccurrence } from '@/reservation-actions/loadOccurrence'

/** When and where a reservation takes place. */
interface Arrangement {
  startdate: Date
  enddate: Date
  locations: readonly number[]
}

/**
 * Looks for the reservation that a save with a lost response may have created. Rejects if the
 * look-up fails. With `isOnlyExpected` the request may never have been sent, so its field values
 * have to match as well.
 */
export async function findSavedReservation(
  request: SaveRequest,
  { isOnlyExpected = false } = {},
): Promise<SavedReservation | undefined> {
  const { subject, timezone } = request
  // Without a host it is the person's own.
  const hosts = request.hosts.length ? request.hosts : [useUserStore().targetUserId ?? 0]
  const wanted = await firstDate(request)
  if (!wanted) return undefined
  const { startdate, enddate, locations } = wanted
  const listed = await loadReservationOccurrences(
    {
      date: toServerIsoString(startOfDay(startdate)),
      range: 1,
      locationids: [...locations],
      maxperday: 0,
      limitoverlaps: false,
      // With places, include other people's reservations: it may be booked for somebody else.
      showonlymyreservations: !locations.length,
    },
    delegateAuthHeader(),
    useSettingsStore().fields,
    ianaZone(timezone),
  )
  const saved = listed.find(
    (reservation) =>
      !reservation.terminated &&
      reservation.startdate.getTime() === startdate.getTime() &&
      reservation.enddate.getTime() === enddate.getTime() &&
      reservation.subject.trim() === subject.trim() &&
      reservation.locations.length === locations.length &&
      locations.every((id) => reservation.locations.includes(id)) &&
      // Somebody else may have booked the same time, or this person with others.
      hasSamePeople(reservation, { ...request, hosts }, isOnlyExpected || !locations.length) &&
      (!isOnlyExpected || hasSameValues(reservation, request)),
  )
  return saved && answerFor(saved)
}

/**
 * Compares the hosts and, if asked, the guests. Only one reservation can have the places of a request
 * that was sent, so they tell enough: colleagues may have joined or left it since.
 */
function hasSamePeople(
  reservation: ReservationOccurrence,
  request: SaveRequest,
  withGuests: boolean,
) {
  const [saved, sent] = [buildSave6RequestWithTimezone(reservation), request].map((record) =>
    attendeesOf(record).slice(0, withGuests ? 3 : 1),
  )
  return isSame(saved, sent)
}

/** Compares the fields that the request fills in: servers may add defaults. */
function hasSameValues(reservation: ReservationOccurrence, request: SaveRequest) {
  const values: Record<string, unknown> = JSON.parse(
    buildSave6RequestWithTimezone(reservation).fields,
  )
  const given = Object.entries(JSON.parse(request.fields)).filter(([, value]) => value !== null)
  // An unticked box or a 0 may be stored as no value.
  return given.every(([name, value]) => isSame(value || null, values[name] || null))
}

/** Sorted ids by role, the hosts first. A host who is also listed as a guest counts as a host. */
export function attendeesOf({ hosts, requiredAttendees, optionalAttendees }: SaveRequest) {
  const guests = [requiredAttendees, optionalAttendees].map((ids) =>
    ids.filter((id) => !hosts.includes(id)),
  )
  return [hosts, ...guests].map((ids) => ids.toSorted())
}

/**
 * The changed reservation, if the server has it exactly as it was sent. A mismatch doesn't prove a
 * failure: the server may have adjusted it while saving.
 */
export async function findSavedChange(
  sent: ReservationOccurrence,
): Promise<SavedReservation | undefined> {
  const type = sent.reservationrecurrence?.recurrencetype ?? RECURRENCE_TYPES.NONE
  const isSeries = type !== RECURRENCE_TYPES.NONE && type !== RECURRENCE_TYPES.OCCURRENCE
  const saved = await loadOccurrence(sent, isSeries)
  // What doesn't repeat has a recurrence, too. The server derives it from the day, the form doesn't.
  if (!type && !saved.reservationrecurrence?.recurrencetype)
    saved.reservationrecurrence = sent.reservationrecurrence
  return isSame(contentOf(sent), contentOf(saved)) ? answerFor(saved) : undefined
}

function contentOf(reservation: ReservationOccurrence) {
  const request = buildSave6RequestWithTimezone(reservation)
  // The form also sends the fields that nobody has filled in.
  const fields: unknown = JSON.parse(request.fields, (_, value: unknown) => value ?? undefined)
  return { ...request, fields }
}

/** Builds the response that the save would have returned. */
function answerFor({ id, occurrencedate, startdate, enddate, attendees }: ReservationOccurrence) {
  return {
    id,
    occurrence: {
      occurrenceDate: convertDateToASPNET(occurrencedate),
      startDate: convertDateToASPNET(startdate),
      endDate: convertDateToASPNET(enddate),
      attendees,
    },
  }
}

/** A series may begin later than its form says, and its first date be left out or moved. */
async function firstDate(request: SaveRequest): Promise<Arrangement | undefined> {
  const { startDate, endDate, locations, exceptions = [] } = request
  const type = 'recurrencetype' in request ? request.recurrencetype : RECURRENCE_TYPES.NONE
  if (type === RECURRENCE_TYPES.NONE || type === RECURRENCE_TYPES.OCCURRENCE)
    return {
      startdate: convertASPNETtoDate(startDate),
      enddate: convertASPNETtoDate(endDate),
      locations,
    }
  const instances = await getRecurrenceInstances(request)
  const dates = instances.map((instance) => {
    const date = convertDateToASPNET(instance.occurrenceDate)
    const exception = exceptions.find(({ occurrenceDate }) => occurrenceDate === date)
    return {
      isLeftOut: exception?.skip,
      startdate: exception ? convertASPNETtoDate(exception.startDate) : instance.startDate,
      enddate: exception ? convertASPNETtoDate(exception.endDate) : instance.endDate,
      locations: exception?.locations?.map(Number) ?? locations,
    }
  })
  return dates
    .toSorted((a, b) => a.startdate.getTime() - b.startdate.getTime())
    .find(({ isLeftOut }) => !isLeftOut)
}
