import { proxyRefs, shallowRef, toRaw } from 'vue'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { copyReservation } from '@/core/records/reservations/copyReservation'

export type RuledChange = ReturnType<typeof useRuledChange>

/** Asks the administrators' rules about other places for a reservation, which itself stays as it is. */
export function useRuledChange(reservation: () => ReservationOccurrence) {
  /** What is being asked about; for `BookRules`. */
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
      // It keeps its places: rules compare them with the wanted ones.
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
