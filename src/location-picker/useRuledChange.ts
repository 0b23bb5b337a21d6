import { proxyRefs, shallowRef, toRaw } from 'vue'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { copyReservation } from '@/core/records/reservations/copyReservation'

export type RuledChange = ReturnType<typeof useRuledChange>

/** Runs the administrators' rules for a change of places, without changing the reservation. */
export function useRuledChange(reservation: () => ReservationOccurrence) {
  /** The change being checked, to be passed to `BookRules`. */
  const trial = shallowRef<{
    chosen: ReservationOccurrence
    locations: readonly number[]
    handOver: () => void
    letGo: () => void
  }>()

  function attempt(locations: readonly number[], passed: () => void) {
    if (trial.value) return
    const letGo = () => (trial.value = undefined)
    trial.value = {
      // The copy keeps the old places: rules compare them with the new `locations`.
      chosen: copyReservation(toRaw(reservation())),
      locations,
      letGo,
      handOver() {
        letGo()
        passed()
      },
    }
  }

  return proxyRefs({ trial, attempt })
}
