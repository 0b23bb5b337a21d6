import { ATTENDEE_TYPE } from '@/core/codes'
import { convertASPNETtoDate } from '@/core/dates/dates'
import { formatDate } from '@/core/dates/formatDate'
import {
  saveReservation,
  type SavedReservation,
  type SaveRequest,
} from '@/core/endpoints/reservationChanges'
import { Attendee } from '@/core/records/people/attendee'
import { isSame } from '@/core/records/recordCopy'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { isLoginRequired, isOutcomeUnknown, UnknownOutcomeError } from '@/core/server/transport'
import { useUserstatusStore } from '@/people/userstatusStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useIntlStore } from '@/session/intlStore'
import { Refusal } from '@/session/saveFailure'
import { attendeesOf, findSavedChange, findSavedReservation } from './findSavedReservation'
import { refuseMasked } from '@/reservations/refuseMasked'
import { useUnansweredBookingsStore } from './unansweredBookingsStore'

/** A reservation that was created although the save's response was lost. */
export interface LostReservation {
  saved: SavedReservation
  /** The local record hasn't been edited since it was sent. */
  isAsSent: boolean
}

/**
 * Saves one reservation, safely across retries. When a response is lost, it first checks whether
 * the reservation exists, so that it neither books twice nor reports a false failure. A form gives
 * the time when it was first opened, to go on with its lost save after a reload.
 */
export function reservationSaver(form?: number) {
  const bookings = useUnansweredBookingsStore()
  /** This saver's requests for a new reservation that have got no answer, the newest first. */
  let unanswered = form ? bookings.sentBy(form) : []
  /** A request that an earlier page may or may not have sent. */
  let expected: SaveRequest | undefined

  function settle(request: SaveRequest) {
    bookings.forget(request)
    unanswered = []
    expected = undefined
  }

  /**
   * Gives the reservation its id when it turns out to be booked already. Rejects if the look-up
   * fails.
   */
  async function findLost(
    reservation: ReservationOccurrence,
  ): Promise<LostReservation | undefined> {
    if (reservation.id) return undefined
    // It may have been edited between two tries.
    const requests = expected ? [...unanswered, expected] : unanswered
    const invited = requests.flatMap((request) => attendeesOf(request).flat())
    for (const sent of requests) {
      const saved = await findSavedReservation(sent, { isOnlyExpected: sent === expected })
      if (!saved) continue
      const isAsSent =
        // It may be any of them that has arrived.
        requests.every((each) => isSame(filledIn(requestFor(reservation)), filledIn(each))) &&
        isSame(attendeesOf(sent).slice(1), guestsAmong(invited, saved))
      settle(sent)
      reservation.id = saved.id
      keepJoined(reservation, saved, invited)
      return { saved, isAsSent }
    }
    return undefined
  }

  async function save(reservation: ReservationOccurrence): Promise<SavedReservation> {
    refuseMasked(reservation)
    const lost = await findLost(reservation).catch(tellUnknown)
    if (lost?.isAsSent) return lost.saved
    return reservation.id ? saveChange(reservation) : saveNew(reservation)
  }

  async function saveNew(reservation: ReservationOccurrence) {
    const request = requestFor(reservation)
    const earlier = await bookings.takeBooked(unanswered).catch(tellUnknown)
    if (earlier && isSame(earlier.request, request)) {
      // As after a lost try of this saver: a guest may be missing since.
      unanswered.unshift(request)
      return save(reservation)
    }
    if (earlier) throw bookedAfterAll(earlier.request)
    try {
      const saved = await bookings.follow(request, send(request), form)
      settle(request)
      return saved
    } catch (error) {
      if (isOutcomeUnknown(error)) unanswered.unshift(request)
      // After a refusal, too: the place may have been taken by the try before.
      const found = await findLost(reservation).catch(() => undefined)
      if (!found) throw error
      return found.isAsSent ? found.saved : saveChange(reservation)
    }
  }

  /** Notes that a save of this reservation may have been sent before this page was opened. */
  function expectLost(reservation: ReservationOccurrence) {
    if (!reservation.id) expected = requestFor(reservation)
  }

  return { save, findLost, expectLost }
}

/** Which of these people are the reservation's required and optional guests. */
function guestsAmong(ids: readonly number[], { occurrence }: SavedReservation) {
  return [ATTENDEE_TYPE.REQUIRED, ATTENDEE_TYPE.OPTIONAL].map((type) =>
    occurrence.attendees
      .flatMap(({ userid, attendeetype }) => (userid && attendeetype === type ? userid : []))
      .filter((id) => ids.includes(id))
      .toSorted(),
  )
}

/** Adds the guests who have joined since it was saved, or the next save would remove them. */
function keepJoined(
  reservation: ReservationOccurrence,
  { occurrence }: SavedReservation,
  invited: readonly number[],
) {
  const known = new Set([...invited, ...reservation.attendees.map(({ userid }) => userid)])
  const joined = occurrence.attendees.filter(
    ({ userid, attendeetype }) => attendeetype !== ATTENDEE_TYPE.HOST && !known.has(userid),
  )
  if (!joined.length) return
  reservation.attendees = [...reservation.attendees, ...joined.map((guest) => new Attendee(guest))]
}

/** A deep copy, since the record's arrays may be edited while the request is remembered. */
function requestFor(reservation: ReservationOccurrence): SaveRequest {
  return JSON.parse(JSON.stringify(buildSave6RequestWithTimezone(reservation)))
}

/** What a request says, to compare it: an empty value may be missing after a reload. */
function filledIn(request: SaveRequest): unknown {
  return JSON.parse(JSON.stringify(request), (_, value: unknown) => value ?? undefined)
}

async function send(request: SaveRequest) {
  const saved = await saveReservation(request)
  if (!saved?.id) throw new UnknownOutcomeError('The answer names no reservation')
  return saved
}

/** Repeating an update is harmless, so the request needn't be remembered. */
async function saveChange(reservation: ReservationOccurrence) {
  try {
    return await send(requestFor(reservation))
  } catch (error) {
    const saved = isOutcomeUnknown(error) && (await findSavedChange(reservation).catch(() => {}))
    if (!saved) throw error
    return saved
  }
}

function tellUnknown(error: unknown): never {
  if (isLoginRequired(error)) throw error
  throw new UnknownOutcomeError('Whether the reservation is saved is not known', { cause: error })
}

/** Stops a new booking because this earlier one succeeded after all. A retry books the new one. */
function bookedAfterAll({ subject, locations, startDate }: SaveRequest) {
  const { t } = useIntlStore()
  useUserstatusStore().resetCache()
  const places = locations.map((id) => useLocationInfoStore().getCachedLocation(id)?.name)
  const when = ['m', 't'].map((name) =>
    formatDate(convertASPNETtoDate(startDate), {
      pattern: t(`culture.calendars.standard.patterns.${name}`),
    }),
  )
  const booking = [subject, ...places, ...when].filter(Boolean).join(' · ')
  return new Refusal(t('mobile.saving.booked-after-all-message', { booking }), {
    title: t('mobile.saving.booked-after-all'),
    retryText: t('mobile.saving.book-this-too'),
    // "Cancel" would read as if it gave up the earlier booking.
    closeText: t('common.close'),
  })
}
