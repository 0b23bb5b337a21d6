/*
 * Stores the reservation in the agenda store and then opens the named panel with a getter on that
 * store and the agenda's reload function.
 */
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useReservationPanelsStore } from '@/reservation-actions/reservationPanelsStore'
import { useAgendaStore } from '@/reservations/day/agendaStore'

/** Opens one of the panels about a reservation. */
export function openPanel(name: string, reservation: ReservationOccurrence) {
  const agenda = useAgendaStore()
  // Must come before the opening, because the panel's getter reads this value instead of holding
  // the reservation itself.
  agenda.setOpenedReservation(reservation)
  useReservationPanelsStore().open(
    name,
    () => agenda.openedReservation,
    agenda.loadReservationOccurrences,
  )
}
