import { computed, watch } from 'vue'
import { createActor, fromPromise } from 'xstate'
import { useChart } from '@/core/useChart'
import { RECURRENCE_TYPES } from '@/core/codes'
import { convertDateToASPNET } from '@/core/dates/dates'
import { checkConflicts, getRecurrenceSummary } from '@/core/endpoints/reservationChanges'
import { getOccurrence } from '@/core/endpoints/reservations'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import type { LocationConflict } from '../formMachine'
import { isWholeSeries } from './isWholeSeries'
import { seriesMachine } from './seriesMachine'

/** Keeps a recurring reservation's conflicts and description up to date while it is edited. */
export function useSeries(reservation: ReservationOccurrence, checkedPart: () => string) {
  const type = computed(
    () => reservation.reservationrecurrence?.recurrencetype ?? RECURRENCE_TYPES.NONE,
  )
  const isOccurrence = computed(() => type.value === RECURRENCE_TYPES.OCCURRENCE)
  const isSeries = computed(() => isWholeSeries(reservation))

  async function findConflicts(): Promise<LocationConflict[]> {
    return isSeries.value ? checkConflicts(buildSave6RequestWithTimezone(reservation)) : []
  }

  async function describe() {
    const { reservationrecurrence: recurrence, startdate, enddate, id } = reservation
    if (!recurrence || type.value === RECURRENCE_TYPES.NONE) return undefined
    const { customcleanuptime, custompreparationtime } = reservation
    const request = {
      ...recurrence.toRequest(),
      startdate: convertDateToASPNET(startdate),
      enddate: convertDateToASPNET(enddate),
      customcleanuptime,
      custompreparationtime,
    }
    if (!isOccurrence.value) return getRecurrenceSummary(request)
    // For a single occurrence, describe the series that it belongs to.
    const whole = await getOccurrence({ occurrenceDate: null, occurrenceId: 0, reservationId: id })
    return getRecurrenceSummary({
      ...request,
      startdate: whole.occurrence.startDate,
      enddate: whole.occurrence.endDate,
      recurrencetype: whole.recurrence.recurrencetype ?? request.recurrencetype,
    })
  }

  const actor = createActor(
    seriesMachine.provide({
      actors: { findConflicts: fromPromise(findConflicts), describe: fromPromise(describe) },
    }),
  )
  const state = useChart(actor)
  actor.start()

  // A booking that turns out to be saved gets its id, without which its own dates are conflicts.
  watch([checkedPart, () => reservation.id], () => actor.send({ type: 'CHECK' }))
  watch(
    () => JSON.stringify([reservation.reservationrecurrence, reservation.startdate]),
    () => actor.send({ type: 'DESCRIBE' }),
  )

  const failure = computed(() => {
    const { error } = state.value.context
    if (state.value.matches({ conflicts: 'failed' }))
      return { title: 'outlookui.reservation.checking-conflicts-fail', error }
    if (state.value.matches({ summary: 'failed' }))
      return { title: 'outlookui.reservation.reload-recurrence-summary-fail', error }
    return undefined
  })

  return {
    isSeries,
    /** One date of a series. */
    isOccurrence,
    conflicts: computed(() => state.value.context.conflicts),
    recurrenceSummary: computed(() => state.value.context.summary),
    isChecking: computed(() => isSeries.value && state.value.matches({ conflicts: 'checking' })),
    failure,
    decide: (type: 'RETRY' | 'CANCEL') => actor.send({ type }),
  }
}
