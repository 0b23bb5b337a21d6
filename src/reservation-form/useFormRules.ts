import { RULE_TYPES } from '@/core/codes'
import {
  toTrackedReservation,
  type ReservationException,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import type { AskAboutRule } from '@/scripts/ruleFailure'
import { runRules } from '@/scripts/runRules'
import { useRuleQuestion } from '@/scripts/useRuleQuestion'
import { useToastStore } from '@/ui/toasts/toastStore'

/** Lets the administrators' rules look at the reservation itself, which they may change. */
export function useFormRules(
  reservation: ReservationOccurrence & { readonly isPristine: boolean },
) {
  const { question, ask } = useRuleQuestion()
  let judged = reservation.exceptions

  /** Nobody is interrupted for what is only a word of advice. */
  const onlyTell: AskAboutRule = (failure, signal) => {
    if (!failure.isOptional) return ask(failure, signal)
    // Whoever has changed nothing yet needs no advice on what stands already.
    if (reservation.id && reservation.isPristine) return 'proceed'
    useToastStore().addMessage(failure.text)
    return 'proceed'
  }

  /** False when the rules or the person stopped it. */
  async function judge(isSave: boolean, signal: AbortSignal) {
    const { INLINE, SAVE, DELETE } = RULE_TYPES
    const { exceptions } = reservation
    const dates =
      isSave || exceptions !== judged
        ? exceptions.map((exception) => toReservation(exception, reservation))
        : []
    judged = exceptions
    // Only dates that are left out meet the rules about deleting.
    for (const kind of isSave ? [DELETE, INLINE, SAVE] : [DELETE, INLINE]) {
      for (const record of [reservation, ...dates]) {
        const asks = isSave || kind === DELETE ? ask : onlyTell
        const end = await runRules(record, record.locations, [kind], asks, signal)
        if (signal.aborted || end === 'stopped') return false
      }
    }
    return true
  }

  return { question, judge }
}

/** One date of a series that is different from the others. */
function toReservation(exception: ReservationException, series: ReservationOccurrence) {
  const { customcleanuptime, custompreparationtime, locations = series.locations } = exception
  const { categories, services, subject } = series
  return toTrackedReservation({
    occurrencedate: exception.occurrenceDate,
    startdate: exception.startDate,
    enddate: exception.endDate,
    customcleanuptime,
    custompreparationtime,
    categories: [...categories],
    services: [...services],
    subject,
    locations: locations.map((place) => (typeof place === 'object' ? place.id : place)),
    deleted: exception.skip,
    exceptions: [],
  })
}
