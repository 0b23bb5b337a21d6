import type { WorkPeriod } from '@/core/records/bookingForm'
import type { Attendee, AttendeeRecord } from '@/core/records/people/attendee'
import type { TimeSlot } from '@/core/dates/timeSlots'

/** With what a booking begins: every way into one writes here what it already knows. */
export interface BookingStart {
  /** The panel from which the booking started, with its texts. */
  bookingFormSlideUpType: string | null
  title: string | null
  subTitle: string | null
  bookingFormId: number | null
  timeSlot: TimeSlot | null
  workPeriods: WorkPeriod[] | null
  /** The server's zone code. */
  timezone: string | null
  /** Ids. */
  locations: number[]
  /** The group of locations to search in. */
  scope: number | null
  buildings: number[]
  /** People and collaboration groups to book near. */
  near: number[]
  neargroups: number[]
  requiredattendees: AttendeeRecord[]
  optionalattendees: AttendeeRecord[]
  /** Both of them, as the reservation has them. */
  attendees: Attendee[]
  /** A search that is under way begins anew with this. */
  forceNewBookingForm: boolean
}

/** A fresh record for each booking: two must not share a list. */
export function emptyStart(): BookingStart {
  return {
    bookingFormSlideUpType: null,
    title: null,
    subTitle: null,
    bookingFormId: null,
    timeSlot: null,
    workPeriods: null,
    timezone: null,
    locations: [],
    scope: null,
    buildings: [],
    near: [],
    neargroups: [],
    requiredattendees: [],
    optionalattendees: [],
    attendees: [],
    forceNewBookingForm: false,
  }
}
