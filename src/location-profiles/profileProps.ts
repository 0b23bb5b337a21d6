import type { Instant } from '@/core/dates/clocks'
import type { BookingFormField } from '@/core/records/bookingForm'
import type { LocationRecord } from '@/core/records/places/location'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** What a place's profile is shown for. Times are moments, not wall clocks. */
export interface PlaceDayProps {
  location: LocationRecord
  /** The moment that it is about; without one, now. */
  date?: Instant
  /** The wanted time. */
  startTime?: Instant | null
  endTime?: Instant | null
  /** Tag ids. */
  tags?: string[]
  /** The server's code of the zone whose clock is shown first; without one, the place's own. */
  initialTimezoneCode?: string | null
  hideMap?: boolean
  /** The whole floor, not only what lies around the place. */
  preventAutoZoomOnFloorPlan?: boolean
  /** The name is for everybody to see, not only for screen readers: nothing above shows it. */
  showName?: boolean
  /** Called with a reservation that was pressed in the place's day. */
  onTimelineClick?: (reservation: ReservationOccurrence) => void
}

export interface LocationProfileProps extends PlaceDayProps {
  /** The booking form in use, which may leave out services. */
  form?: { fields?: readonly BookingFormField[] }
}
