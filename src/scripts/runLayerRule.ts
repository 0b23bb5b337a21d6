import type { Rule } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { ReservationVM } from './model/records/ReservationVM'
import { runScript } from './runScript'

/** How long a map waits for a script, in milliseconds. */
const PATIENCE = 10_000

/**
 * A rule's result if the reservation were at that one place. A script that throws or times out
 * passes. The reservation isn't changed.
 */
export function runLayerRule(rule: Rule, locationId: number, planned: ReservationOccurrence) {
  return new Promise<'passes' | 'warns' | 'refuses'>((resolve) => {
    const locations = [locationId]
    const reservation = new ReservationVM(copyReservation(planned), locations)
    const patience = setTimeout(exec, PATIENCE)
    function exec(outcome?: unknown) {
      clearTimeout(patience)
      resolve(!outcome ? 'passes' : rule.optional ? 'warns' : 'refuses')
    }
    try {
      runScript(rule, { reservation, locations, exec })
    } catch {
      exec()
    }
  })
}
