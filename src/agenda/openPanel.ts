import type { ReservationOccurrence } from '@/core/records/reservation'
import { useAgendaStore } from '@/reservations/agendaStore'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'

/** Opens one of the panels of `AgendaPanels.vue` for a reservation. */
export function openPanel(name: string, reservation: ReservationOccurrence) {
  useAgendaStore().setOpenedReservation(reservation)
  useSlideUpNavigatorStore().push(name)
}
