import type { Component } from 'vue'
import type { Attendee } from '@/core/records/people/attendee'
import type { ReservationRecurrence } from '@/core/records/reservations/recurrence'
import type {
  ReservationException,
  ReservationOccurrence,
  ServiceOrder,
} from '@/core/records/reservations/reservation'
import type { Service } from '@/core/records/reservations/service'
import type { BookedTime } from '@/free-busy/freeBusyRequests'
import RecurrenceSummaryCard from '@/recurrence/RecurrenceSummaryCard.vue'
import { lazyComponent } from '@/ui/loading/lazyComponent'
import type { BookingForm } from '../formForPlaces'
import type { LocationConflict } from '../formMachine'
import type { RecurrenceSummary } from '../series/seriesMachine'

/**
 * The form's components from other folders. Register one here with `lazyComponent`, and the form
 * shows it: a section opens a panel only if one is registered. A panel is mounted only while open
 * and renders its own `SlideUpPanel`; it edits a copy and passes that to `onConfirm`. To build one,
 * use its props below: `defineProps<AttendeesPanelProps>()`.
 */
export const formPanels: {
  attendees?: Component<AttendeesPanelProps>
  recurrence?: Component<RecurrencePanelProps>
  places?: Component<PlacesPanelProps>
  swap?: Component<SwapPanelProps>
  /** Not panels but whole sections: how it repeats, and the services with their orders. */
  repeat?: Component<RepeatSectionProps>
  services?: Component<ServicesSectionProps>
} = {
  attendees: lazyComponent(() => import('@/attendees/AttendeesPanel.vue')),
  places: lazyComponent(() => import('@/location-picker/ManageLocations.vue')),
  swap: lazyComponent(() => import('@/location-picker/SwapLocation.vue')),
  recurrence: lazyComponent(() => import('@/recurrence/RecurrencePanel.vue')),
  // Not lazy: appearing late, it would push down what the user is about to press.
  repeat: RecurrenceSummaryCard,
  services: lazyComponent(() => import('@/orders/ServicesSection.vue')),
}

interface PanelProps {
  /** The draft as it is when the panel opens. */
  reservation: ReservationOccurrence
  /** Closes the panel without applying changes. */
  onClose: () => void
}

export interface AttendeesPanelProps extends PanelProps {
  /** Only the hosts are chosen. */
  isManageHosts: boolean
  /** Set when the hosts have a section of their own. */
  shouldNotShowHosts: boolean
  /** The time for which people's calendars hold the reservation already. */
  booked?: BookedTime
  /** Receives all attendees, including those that the panel didn't show. */
  onConfirm: (attendees: Attendee[]) => void
}

export interface RecurrencePanelProps extends PanelProps {
  conflicts: readonly LocationConflict[]
  bookingForm: BookingForm
  /** The minimum minutes that the places and services require. */
  minutes: { preparation: number; cleanup: number }
  onConfirm: (recurrence: ReservationRecurrence, exceptions: ReservationException[]) => void
}

export interface PlacesPanelProps extends PanelProps {
  onConfirm: (locations: number[]) => void
}

export interface SwapPanelProps extends PanelProps {
  /** The place that somebody else has at that time. */
  conflictedLocation: number
  onConfirm: (next: number) => void
}

export interface RepeatSectionProps {
  /** The server's description of the series; undefined if the reservation doesn't repeat. */
  recurrenceSummary?: RecurrenceSummary
  conflicts: readonly LocationConflict[]
  /** Opens the recurrence panel. Undefined for a single occurrence of a series. */
  showRecurrence?: () => void
}

export interface ServicesSectionProps {
  reservation: ReservationOccurrence
  /** Those that fit the places and categories. */
  services: readonly Service[]
  setServices: (ids: number[]) => void
  setOrders: (orders: ServiceOrder[]) => void
}
