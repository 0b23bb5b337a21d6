import { computed, proxyRefs, ref } from 'vue'
import { createActor, fromPromise } from 'xstate'
import { alreadyBooked, freeBusyRequests, type BookedTime } from '@/free-busy/freeBusyRequests'
import { useFreeBusy } from '@/free-busy/useFreeBusy'
import { useChart } from '@/core/useChart'
import { requeryTags } from '@/core/endpoints/placeSearch'
import type { LastSearchInfo } from '@/core/records/places/locationSearch'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { isSame } from '@/core/records/recordCopy'
import { followReservation } from '@/orders/serviceOrder'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import type { Saved } from '@/saving/tellSaved'
import { formMachine, type Checked, type FormFailure } from './formMachine'
import { readHolds } from '@/saving/readHolds'
import { refuseMasked } from '@/reservations/refuseMasked'
import { reservationSaver } from '@/saving/reservationSaver'
import { useBookingForm } from './useBookingForm'
import { useFormRules } from './useFormRules'
import { readStored } from './draft/readStored'
import { useReservationDraft } from './draft/useReservationDraft'
import { useSeries } from './series/useSeries'

export type ReservationFormState = ReturnType<typeof useReservationForm>

export interface ReservationFormOptions {
  reservation: ReservationOccurrence
  /** Unsaved changes to start with. */
  changes?: Partial<ReservationOccurrence>
  /** When the form was first opened (ms), before any reload. */
  openedAt?: number
  /** The booking form with which the reservation was begun. */
  formId?: number | null
  /** The search in which its places were found. */
  lastSearchInfo?: LastSearchInfo
  /** Called instead of saving to the server. */
  onSave?: (reservation: ReservationOccurrence) => Saved | Promise<Saved>
  onAfterSave: (saved: Saved) => unknown
}

/** The panel that lies over the form. */
export type FormOverlay = 'places' | 'swap' | 'location' | 'hosts' | 'attendees' | 'recurrence'

/** The state of the form for a new or existing reservation: fields, conflicts, rules and saving. */
export function useReservationForm(options: ReservationFormOptions) {
  /** Counts the edits that may cause conflicts or affect the rules, and those the rules saw. */
  let edits = 1
  let judgedEdits = 0
  /** `checkedPart()` at the last conflict check; scripts may have changed the draft since. */
  let checked: string | undefined

  const saver = reservationSaver(options.openedAt)
  const draft = useReservationDraft(options.reservation, () => {
    edits++
    form.send({ type: 'EDITED' })
  })
  const { reservation } = draft
  draft.change(options.changes ?? {})
  const asked = useBookingForm(reservation, options.formId)
  const series = useSeries(reservation, checkedPart)
  const rules = useFormRules(reservation)

  function checkedPart() {
    return JSON.stringify([
      reservation.locations,
      reservation.startdate,
      reservation.enddate,
      reservation.timezone,
      reservation.custompreparationtime,
      reservation.customcleanuptime,
      reservation.services,
      reservation.reservationrecurrence,
      reservation.exceptions,
    ])
  }

  /** The reservation is already saved, or the search has just found all its places free. */
  function isKnownFree() {
    const found = options.lastSearchInfo?.locations ?? []
    return (
      !!reservation.id ||
      reservation.locations.every((id) =>
        found.some(({ locationid, available }) => locationid === id && available),
      )
    )
  }

  async function findConflicts() {
    const holds = await readHolds(reservation, reservation.locations)
    return holds.map(({ locationid, reservationid }) => ({
      locationID: locationid,
      occurrenceDate: reservation.startdate,
      reservationID: reservationid,
    }))
  }

  /** Adopts a booking whose response was lost, which would otherwise show up as a conflict. */
  async function takeUpLost() {
    const lost = await saver.findLost(reservation)
    if (!lost) return
    // Mark the draft as unchanged only if it wasn't edited after that save.
    if (lost.isAsSent) reservation.checkpoint()
    useToastStore().addSuccess(useIntlStore().t('edit-res.reservation-saved'))
  }

  async function check(): Promise<Checked> {
    const isFirst = !checked
    // Before the look-up: if it fails, Cancel must not start the same check again.
    checked = checkedPart()
    await during('availability', takeUpLost())
    // A series is checked as a whole.
    const isClear =
      series.isSeries.value || (isFirst && !series.isOccurrence.value && isKnownFree())
    const [conflicts, locationInfos] = await Promise.all([
      isClear ? [] : during('availability', findConflicts()),
      during('tags', requeryTags(reservation, options.lastSearchInfo?.searchid)),
    ])
    return { conflicts, locationInfos }
  }

  async function judge(isSave: boolean, signal: AbortSignal) {
    judgedEdits = edits
    const mayGoOn = await rules.judge(isSave, signal)
    if (!signal.aborted) draft.takeScriptChanges()
    return mayGoOn
  }

  /**
   * For a moved reservation, only those whom it keeps busy at its saved time: not who has declined it,
   * and nobody if its time shows as free.
   */
  const booked = computed<BookedTime | undefined>(() => {
    const { attendees, showtimeasfree, startdate, enddate, timezone } = reservation.original
    const now = [reservation.startdate, reservation.enddate, reservation.timezone]
    const isMoved = !isSame([startdate, enddate, timezone], now)
    if (!reservation.id || (isMoved && showtimeasfree)) return undefined
    const members = attendees.filter(({ isAttending }) => isAttending || !isMoved)
    const userIds = members.flatMap(({ userid }) => userid ?? [])
    return { userIds, startDate: startdate, endDate: enddate, timezone }
  })
  const calendarQuestion = computed(() => ({
    userIds: reservation.attendees.flatMap(({ userid }) => userid ?? []),
    startDate: reservation.startdate,
    endDate: reservation.enddate,
    timezone: reservation.timezone,
    isEnabled:
      useFeatureFlagsStore().isExchangeAvailabilityEnabled &&
      !asked.bookingForm.value?.enableworkperiods,
    booked: booked.value,
  }))
  const freeBusy = useFreeBusy(() => calendarQuestion.value)

  const wasChangedMeanwhile = ref(false)

  /** A save replaces the whole record, so it would undo what others have saved since the form opened. */
  async function reread(signal: AbortSignal) {
    if (!options.reservation.id || options.onSave) return false
    // A read that fails doesn't hinder the save.
    const stored = await readStored(reservation.original).catch(console.warn)
    if (signal.aborted) return false
    // Not the draft, to which a host may have been added.
    refuseMasked(stored ?? options.reservation)
    if (!stored) return false
    wasChangedMeanwhile.value = draft.takeStored(stored)
    return wasChangedMeanwhile.value
  }

  function submit() {
    wasChangedMeanwhile.value = false
    form.send({ type: 'SUBMIT' })
  }

  async function save(): Promise<Saved> {
    const [custompreparationtime, customcleanuptime] = await Promise.all([
      getMaxPreparationTime(reservation),
      getMaxCleanupTime(reservation),
    ])
    const orders = followReservation(reservation.orders, reservation)
    draft.adjust({ custompreparationtime, customcleanuptime, orders })
    if (options.onSave) return options.onSave(reservation)
    return saver.save(reservation)
  }

  async function leave(saved?: Saved) {
    if (!saved) return
    draft.change({ id: saved.id })
    reservation.checkpoint()
    checked = checkedPart()
    await options.onAfterSave(saved)
  }

  const form = createActor(
    formMachine.provide({
      actors: {
        prepare: fromPromise(asked.derive),
        check: fromPromise(check),
        judge: fromPromise(({ input, signal }) => judge(input.isSave, signal)),
        reread: fromPromise(({ signal }) => reread(signal)),
        save: fromPromise(save),
        leave: fromPromise(({ input }) => leave(input)),
      },
      guards: {
        isUnjudged: () => judgedEdits !== edits,
        isStale: () => checked !== checkedPart(),
      },
    }),
    { input: { locationInfos: options.lastSearchInfo?.locations ?? [] } },
  )
  const state = useChart(form)
  form.start()

  const conflicts = computed(() =>
    series.isSeries.value ? series.conflicts.value : state.value.context.conflicts,
  )
  const failure = computed(() => {
    const { failure } = state.value.context
    return failure ? { title: titles[failure.step], error: failure.error } : series.failure.value
  })

  /** Sends the user's decision to both statecharts, since either may have failed. */
  function decide(type: 'RETRY' | 'CANCEL') {
    form.send({ type })
    series.decide(type)
  }

  const overlay = ref<FormOverlay | null>(null)
  const openedLocation = ref<number>()

  function openFor(panel: 'swap' | 'location', locationId: number) {
    openedLocation.value = locationId
    overlay.value = panel
  }

  return proxyRefs({
    draft,
    reservation,
    ...asked,
    isEditMode: computed(() => !!reservation.id),
    /** False for new reservations, such as copies: they can be saved without changes. */
    isReservationPristine: computed(() => !!reservation.id && reservation.isPristine),

    isSeries: series.isSeries,
    isOccurrence: series.isOccurrence,
    recurrenceSummary: series.recurrenceSummary,
    /** What people's own calendars say about that time. */
    freeBusy,
    asksCalendars: computed(() => freeBusyRequests(calendarQuestion.value).length > 0),
    /** Otherwise the calendars can only tell who is busy. */
    mayAllBeFree: computed(() => !alreadyBooked(calendarQuestion.value).length),
    /** The time for which people's calendars hold the reservation already. */
    booked,
    conflicts,
    conflictedLocations: computed(() =>
      reservation.locations.filter((id) =>
        conflicts.value.some(({ locationID }) => locationID === id),
      ),
    ),
    /** The places with their tags. */
    locationInfos: computed(() =>
      state.value.context.locationInfos.filter(({ locationid }) =>
        reservation.locations.includes(locationid),
      ),
    ),

    isPreparing: computed(() => state.value.matches('preparing')),
    isSaving: computed(() => state.value.hasTag('saving')),
    isBusy: computed(() => !state.value.matches('ready') || series.isChecking.value),
    submit,
    /** The last submit merged in somebody else's changes instead of saving. */
    wasChangedMeanwhile,
    /** The rule failure that waits for the user's decision. */
    question: rules.question,
    failure,
    retry: () => decide('RETRY'),
    cancel: () => decide('CANCEL'),

    overlay,
    /** The place for which the swap or location panel was opened. */
    openedLocation,
    openSwap: (locationId: number) => openFor('swap', locationId),
    openLocation: (locationId: number) => openFor('location', locationId),
  })
}

const titles: Record<FormFailure['step'], string> = {
  availability: 'outlookui.reservation.rechecking-availability-fail',
  tags: 'outlookui.reservation.requery-tags-fail',
  save: 'outlookui.reservation.saving-fail',
}

async function during<T>(step: FormFailure['step'], work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (error) {
    const failure: FormFailure = { step, error }
    throw failure
  }
}
