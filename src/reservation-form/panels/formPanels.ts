import type { Component } from 'vue'
import type { Attendee } from '@/core/records/people/attendee'
import type { ReservationRecurrence } from '@/core/records/reservations/recurrence'
import type {
  ReservationException,
  ReservationOccurrence,
  ServiceOrder,
} from '@/core/records/reservations/reservation'
import type { Service } from '@/core/records/reservations/service'
import RecurrenceSummaryCard from '@/recurrence/RecurrenceSummaryCard.vue'
import { lazyComponent } from '@/ui/loading/lazyComponent'
import type { BookingForm } from '../formForPlaces'
import type { LocationConflict } from '../formMachine'
import type { RecurrenceSummary } from '../series/seriesMachine'

/**
 * What other folders bring into the form. Enter a part here with `lazyComponent`, and the form shows
 * it: sections open a panel only when there is one. A panel is on the page as long as it is open, and
 * brings its own `SlideUpPanel`; it edits a copy and hands that over at the end. To build one, take
 * its props below: `defineProps<AttendeesPanelProps>()`.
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
  // Fetched later, it would push down what somebody is about to press.
  repeat: RecurrenceSummaryCard,
  services: lazyComponent(() => import('@/orders/ServicesSection.vue')),
}

interface PanelProps {
  /** The draft as it is when the panel opens. */
  reservation: ReservationOccurrence
  /** Nothing is changed. */
  onClose: () => void
}

export interface AttendeesPanelProps extends PanelProps {
  /** Only the hosts are chosen. */
  isManageHosts: boolean
  /** They have a section of their own. */
  shouldNotShowHosts: boolean
  /** Those whose calendars hold this reservation already. */
  bookedUserIds: readonly number[]
  /** Given everyone, also those whom the panel didn't show. */
  onConfirm: (attendees: Attendee[]) => void
}

export interface RecurrencePanelProps extends PanelProps {
  conflicts: readonly LocationConflict[]
  bookingForm: BookingForm
  /** The least minutes that places and services need. */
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
  /** The server's words for the series; none as long as the reservation stands alone. */
  recurrenceSummary?: RecurrenceSummary
  conflicts: readonly LocationConflict[]
  /** Opens the panel. One date of a series has none. */
  showRecurrence?: () => void
}

export interface ServicesSectionProps {
  reservation: ReservationOccurrence
  /** Those that fit the places and categories. */
  services: readonly Service[]
  setServices: (ids: number[]) => void
  setOrders: (orders: ServiceOrder[]) => void
}
