import type { WorkPeriod } from '@/core/records/bookingForm'
import type { Attendee, AttendeeRecord } from '@/core/records/people/attendee'
import type { LocationRecord } from '@/core/records/places/location'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { TimeSlot } from '@/core/dates/timeSlots'

/** The booking in progress: every way into a booking writes here what it already knows. */
export interface BookingFormContext {
  /** The panel from which the booking started. */
  bookingFormSlideUpType: string | null
  bookingFormType: string | null
  bookingFormId: number | null
  title: string | null
  subTitle: string | null
  date: Date | null
  timeSlot: TimeSlot | null
  locationInfos: LocationRecord[] | null
  /** Ids. */
  locations: number[]
  attendees: Attendee[]
  hosts: AttendeeRecord[]
  optionalattendees: AttendeeRecord[]
  requiredattendees: AttendeeRecord[]
  /** People and collaboration groups to book near. */
  near: number[]
  neargroups: number[]
  buildings: number[]
  /** The group of locations to search in. */
  scope: number | null
  /** A copied reservation that can be pasted. */
  clipboard: ReservationOccurrence | null
  seatingCapacity: number
  startDate: Date | null
  endDate: Date | null
  reservation: ReservationOccurrence | null
  workPeriods: WorkPeriod[] | null
  workPeriod: WorkPeriod | null
  /** Set while an existing reservation is edited. */
  edit: boolean | null
  forceNewBookingForm: boolean
  /** The server's zone code. */
  timezone: string | null
}

/** Copy it deeply for each booking: two bookings must not share a list. */
export const DEFAULT_BOOKING_FORM_CONTEXT: Readonly<BookingFormContext> = {
  bookingFormSlideUpType: null,
  bookingFormType: null,
  bookingFormId: null,
  title: null,
  subTitle: null,
  date: null,
  timeSlot: null,
  locationInfos: null,
  locations: [],
  attendees: [],
  hosts: [],
  optionalattendees: [],
  requiredattendees: [],
  near: [],
  neargroups: [],
  buildings: [],
  scope: null,
  clipboard: null,
  seatingCapacity: 5,
  startDate: null,
  endDate: null,
  reservation: null,
  workPeriods: null,
  workPeriod: null,
  edit: null,
  forceNewBookingForm: false,
  timezone: null,
}
