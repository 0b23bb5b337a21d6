import type { Instant } from '@/core/dates/clocks'
import type { BookingFormField } from '@/core/records/bookingForm'
import type { LocationRecord } from '@/core/records/places/location'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** The props of a place's profile. Times are instants, not wall clocks. */
export interface PlaceDayProps {
  location: LocationRecord
  /** The moment whose day is shown; defaults to now. */
  date?: Instant
  /** The requested time span, highlighted on the timeline. */
  startTime?: Instant | null
  endTime?: Instant | null
  /** Tag ids. */
  tags?: string[]
  /** The server's code of the zone whose clock is shown first; without one, the place's own. */
  initialTimezoneCode?: string | null
  hideMap?: boolean
  /** Shows the whole floor instead of zooming in on the place. */
  preventAutoZoomOnFloorPlan?: boolean
  /** Shows the name visibly, not only to screen readers. For use without a title above. */
  showName?: boolean
  /** Called with a reservation that was pressed in the place's day. */
  onTimelineClick?: (reservation: ReservationOccurrence) => void
}

export interface LocationProfileProps extends PlaceDayProps {
  /** The booking form in use, which may leave out services. */
  form?: { fields?: readonly BookingFormField[] }
}
