import type { ReservationOccurrence } from '@/core/records/reservation'
import { useReservationPanelsStore } from '@/reservation-actions/reservationPanelsStore'
import { useAgendaStore } from '@/reservations/agendaStore'

/** Opens one of the panels about a reservation. */
export function openPanel(name: string, reservation: ReservationOccurrence) {
  const agenda = useAgendaStore()
  agenda.setOpenedReservation(reservation)
  useReservationPanelsStore().open(
    name,
    () => agenda.openedReservation,
    agenda.loadReservationOccurrences,
  )
}
