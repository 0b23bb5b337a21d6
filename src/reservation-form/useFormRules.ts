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

/** Runs the administrators' rules on the draft itself, which they may change. */
export function useFormRules(
  reservation: ReservationOccurrence & { readonly isPristine: boolean },
) {
  const { question, ask } = useRuleQuestion()
  let judged = reservation.exceptions

  /** Shows an optional rule's failure as a toast instead of a dialog. */
  const onlyTell: AskAboutRule = (failure, signal) => {
    if (!failure.isOptional) return ask(failure, signal)
    // No toast for an existing reservation that hasn't been changed yet.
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
    // The delete rules apply only to the skipped dates of a series.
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

/** Turns an exception of a series into a reservation that the rules can check. */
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
