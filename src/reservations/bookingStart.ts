import type { WorkPeriod } from '@/core/records/bookingForm'
import type { Attendee, AttendeeRecord } from '@/core/records/people/attendee'
import type { TimeSlot } from '@/core/dates/timeSlots'

/** The initial values of a new booking. Each entry point fills in what it knows. */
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
  /** The required and optional attendees together, as `Attendee` objects. */
  attendees: Attendee[]
  /** Makes an open search start again from these values. */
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
