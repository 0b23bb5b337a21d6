import { computed, proxyRefs, ref, shallowRef, toRaw } from 'vue'
import { createActor, fromPromise } from 'xstate'
import { useChart } from '@/core/useChart'
import { RECURRENCE_RANGES, RECURRENCE_TYPES } from '@/core/codes'
import { checkConflicts, getRecurrenceInstances } from '@/core/endpoints/reservationChanges'
import { ReservationRecurrence } from '@/core/records/reservations/recurrence'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { isSame } from '@/core/records/recordCopy'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { dayKey } from '@/forms/dates/calendar/dayKey'
import type { LocationConflict } from '@/reservation-form/formMachine'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import {
  layOver,
  planned,
  readExceptions,
  withOccurrence,
  type Exceptions,
  type Occurrence,
} from './occurrences/exceptions'
import {
  endsTooEarly,
  FEWEST_OCCURRENCES,
  patternOf,
  proposedEnd,
  proposedPattern,
  weekdayCode,
  type Pattern,
  type RepeatType,
} from './pattern'
import { recurrenceMachine } from './recurrenceMachine'

export type RecurrenceState = ReturnType<typeof useRecurrence>

/** The recurrence panel's state. It edits a copy of the reservation; the form takes `result()`. */
export function useRecurrence(
  given: ReservationOccurrence,
  knownConflicts: readonly LocationConflict[],
) {
  const reservation = copyReservation(toRaw(given))
  const recurrence = ref(reservation.reservationrecurrence ?? new ReservationRecurrence())
  reservation.reservationrecurrence = recurrence.value
  const start = reservation.startdate
  // Only a weekly series has weekdays set; default to the start's weekday.
  if (recurrence.value.recurrencetype === RECURRENCE_TYPES.NONE || !recurrence.value.repeaton)
    recurrence.value.repeaton = 1 << start.getDay()
  // Make `endby` and `endafter` valid: a series has both, even if it ends in another way.
  if (endsTooEarly(recurrence.value, start))
    recurrence.value.endby = proposedEnd(
      recurrence.value.recurrencetype,
      start,
      recurrence.value.frequency,
    )
  recurrence.value.endafter = Math.max(recurrence.value.endafter, FEWEST_OCCURRENCES)

  const exceptions = shallowRef(readExceptions(reservation.exceptions))
  /** The exceptions discarded by a change of pattern. */
  const dropped = shallowRef<Exceptions>(new Map())

  function setExceptions(next: Exceptions) {
    exceptions.value = next
    reservation.exceptions = [...next.values()]
  }

  const hasInstances = () =>
    reservation.locations.length > 0 && recurrence.value.recurrencetype !== RECURRENCE_TYPES.NONE

  const actor = createActor(
    recurrenceMachine.provide({
      actors: {
        loadInstances: fromPromise(() =>
          // Without exceptions, so that each occurrence can be compared with its plan.
          getRecurrenceInstances({
            ...buildSave6RequestWithTimezone(reservation),
            exceptions: undefined,
          }),
        ),
        checkConflicts: fromPromise((): Promise<LocationConflict[]> =>
          checkConflicts(buildSave6RequestWithTimezone(reservation)),
        ),
      },
      guards: { hasInstances },
    }),
    { input: { conflicts: [...knownConflicts] } },
  )
  const state = useChart(actor)
  actor.start()

  /** Discards the exceptions; `restoreExceptions` brings back those that fit the new pattern. */
  function change(patch: Partial<ReservationRecurrence>) {
    const next = { ...patch }
    const wanted = { ...patternOf(recurrence.value), ...patch }
    const { END_BY } = RECURRENCE_RANGES
    if (wanted.range === END_BY && endsTooEarly(wanted, start))
      next.endby = proposedEnd(
        wanted.recurrencetype ?? recurrence.value.recurrencetype,
        start,
        wanted.frequency,
      )
    const before = Object.fromEntries(
      Object.keys(next).map((field) => [field, Reflect.get(recurrence.value, field)]),
    )
    if (isSame(before, next)) return
    Object.assign(recurrence.value, next)
    if (exceptions.value.size) dropped.value = exceptions.value
    setExceptions(new Map())
    actor.send({ type: 'CHANGE_RECURRENCE' })
  }

  const remembered = new Map<number, Pattern>()

  function changeType(recurrencetype: RepeatType) {
    const former = recurrence.value.recurrencetype
    if (recurrencetype === former) return
    remembered.set(former, patternOf(recurrence.value))
    const pattern = remembered.get(recurrencetype) ?? proposedPattern(recurrencetype, start)
    const weekday = weekdayCode(recurrencetype, pattern.weekday)
    change({ ...pattern, weekday, recurrencetype })
  }

  const instances = computed(() => state.value.context.instances)
  const conflicts = computed(() => state.value.context.conflicts)

  function changeOccurrence(occurrence: Occurrence, patch: Partial<Occurrence>) {
    const instance = instances.value.find(({ occurrenceDate }) =>
      isSame(occurrenceDate, occurrence.occurrenceDate),
    )
    if (!instance) return
    const plan = planned(instance, reservation)
    setExceptions(withOccurrence(exceptions.value, { ...occurrence, ...patch }, plan))
    actor.send({ type: 'HANDLE_EXCEPTION' })
  }

  const droppedThatFit = computed(() => {
    const days = new Set(instances.value.map(({ occurrenceDate }) => dayKey(occurrenceDate)))
    return new Map([...dropped.value].filter(([day]) => days.has(day)))
  })

  function restoreExceptions() {
    setExceptions(new Map([...droppedThatFit.value, ...exceptions.value]))
    dropped.value = new Map()
    actor.send({ type: 'HANDLE_EXCEPTION' })
  }

  const occurrences = computed(() => layOver(instances.value, exceptions.value, reservation))

  return proxyRefs({
    /** The edited copy. */
    reservation,
    recurrence,
    start,
    change,
    changeType,

    occurrences,
    exceptions,
    conflicts,
    changeOccurrence,
    /** Whether any discarded exception falls on a day of the current pattern. */
    canRestoreExceptions: computed(() => droppedThatFit.value.size > 0),
    restoreExceptions,

    isBusy: computed(() => state.value.hasTag('busy')),
    /** The occurrences of the current pattern are still being loaded or checked. */
    isListing: computed(
      () => state.value.hasTag('busy') || (state.value.matches('settling') && hasInstances()),
    ),
    isUnchecked: computed(() => state.value.matches('unchecked')),
    failure: computed(() => {
      const { error } = state.value.context
      if (state.value.matches('loadingFailed'))
        return { title: 'outlookui.reservation.load-recurrence-instances-fail', error }
      if (state.value.matches('checkingFailed'))
        return { title: 'outlookui.reservation.checking-conflicts-fail', error }
      return undefined
    }),
    retry: () => actor.send({ type: 'RETRY' }),
    cancel: () => actor.send({ type: 'CANCEL' }),

    result() {
      recurrence.value.recurrenceInstances = occurrences.value.map((each) => ({ ...each }))
      return [toRaw(recurrence.value), reservation.exceptions] as const
    },
  })
}
