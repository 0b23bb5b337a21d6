import { toZoneWallClock } from '@/core/dates/dates'
import type { Instant } from '@/core/dates/clocks'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { ianaZone } from '@/profile/ianaZone'
import { useIntlStore } from '@/session/intlStore'
import { Refusal } from '@/session/saveFailure'

/** A change of times or place. Omitted fields stay as they are. */
export interface Reschedule {
  start?: Instant
  end?: Instant
  /** One place in exchange for another. The reservation keeps its others. */
  places?: { from: number; to: number }
}

/**
 * A copy with other times or places. Its dates are those of its own zone, as a save needs them.
 * Throws a refusal when the reservation has changed so much that the change no longer fits it.
 */
export function rescheduled(
  reservation: ReservationOccurrence,
  { start, end, places }: Reschedule,
): ReservationOccurrence {
  const copy = copyReservation(reservation)
  const zone = ianaZone(copy.timezone)
  copy.utcstartdate = start ?? reservation.utcstartdate
  copy.utcenddate = end ?? reservation.utcenddate
  if (copy.utcstartdate) copy.startdate = toZoneWallClock(copy.utcstartdate, zone)
  if (copy.utcenddate) copy.enddate = toZoneWallClock(copy.utcenddate, zone)
  // The user dragged one end, and the other end has been moved past it meanwhile.
  if (copy.utcstartdate && copy.utcenddate && copy.utcenddate <= copy.utcstartdate) refuse()
  if (places) copy.locations = exchanged(copy.locations.map(Number), places)
  return copy
}

/** The result always includes `to`, also when the reservation has left `from` in the meantime. */
function exchanged(locations: number[], { from, to }: NonNullable<Reschedule['places']>) {
  if (locations.includes(from)) return [...new Set(locations.map((id) => (id === from ? to : id)))]
  if (locations.includes(to)) return locations
  // With several places it isn't known which one to give up.
  return locations.length > 1 ? refuse() : [to]
}

function refuse(): never {
  throw new Refusal(useIntlStore().t('mobile.scheduler.has-changed'))
}
