import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { createActor, fromPromise } from 'xstate'
import { RECURRENCE_TYPES, RULE_TYPES } from '@/core/codes'
import { convertDateToASPNET, toZoneWallClock } from '@/core/dates/dates'
import { matchesWorkPeriodsExactly } from '@/core/dates/timeSlots'
import {
  checkConflicts,
  getRecurrenceSummary,
  saveReservation,
} from '@/core/endpoints/reservationChanges'
import { getOccurrence } from '@/core/endpoints/reservations'
import { getLocationsAvailability, requeryTags } from '@/core/endpoints/placeSearch'
import type { LastSearchInfo } from '@/core/records/locationSearch'
import { toTrackedReservation, type ReservationOccurrence } from '@/core/records/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/saveRequest'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { ianaZone } from '@/profile/ianaZone'
import { useSettingsStore } from '@/profile/settingsStore'
import {
  getMaxCleanupTime,
  getMaxPreparationTime,
  getMinCleanupTime,
  getMinPreparationTime,
} from '@/reservations/preparationTimes'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import type { AskAboutRule } from '@/scripts/ruleFailure'
import { runRules } from '@/scripts/runRules'
import { useRuleQuestion } from '@/scripts/useRuleQuestion'
import { useAuthkitStore } from '@/session/authkitStore'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import { findSavedReservation } from './findSavedReservation'
import { formForPlaces, formWithoutPlaces, type BookingForm } from './formForPlaces'
import {
  formMachine,
  type Saved,
  type Checked,
  type FormFailure,
  type LocationConflict,
} from './formMachine'
import { plusMinutes } from './movedTimes'
import { seriesMachine } from './seriesMachine'
import { useReservationDraft } from './useReservationDraft'
import { visibleFields } from './visibleFields'

export type ReservationFormState = ReturnType<typeof useReservationForm>

export interface ReservationFormOptions {
  reservation: ReservationOccurrence
  /** The booking form with which the reservation was begun. */
  formId?: number | null
  /** The search in which its places were found. */
  lastSearchInfo?: LastSearchInfo
  /** Takes the reservation in place of the server. */
  onSave?: (reservation: ReservationOccurrence) => Saved | Promise<Saved>
  onAfterSave: (saved: Saved) => unknown
}

/** One reservation being made or changed: what is asked, what is in the way, and how it is saved. */
export function useReservationForm(options: ReservationFormOptions) {
  const { t } = useIntlStore()
  const settings = useSettingsStore()
  const places = useLocationInfoStore()
  const { question, ask } = useRuleQuestion()

  /** Counts what may bring conflicts or matters to the rules. */
  let edits = 1
  let judgedEdits = 0
  const draft = useReservationDraft(options.reservation, () => {
    edits++
    form.send({ type: 'EDITED' })
  })
  const { reservation } = draft

  const isEditMode = computed(() => !!reservation.id)
  const recurrenceType = computed(
    () => reservation.reservationrecurrence?.recurrencetype ?? RECURRENCE_TYPES.NONE,
  )
  const isOccurrence = computed(() => recurrenceType.value === RECURRENCE_TYPES.OCCURRENCE)
  const isSeries = computed(() => !isOccurrence.value && !!recurrenceType.value)

  // ---- what the form asks

  const bookingForm = shallowRef<BookingForm>()
  const activeForm = settings.forms.find(({ id }) => id === options.formId)
  let lastDerivation = 0

  async function deriveForm() {
    const mine = ++lastDerivation
    const name = t('common.location-filter')
    const { formsByResourceType } = settings
    const records = await Promise.all(reservation.locations.map(places.loadById)).catch(
      // Better the usual questions than none.
      (error: unknown) => void console.error(error),
    )
    if (mine !== lastDerivation) return
    const found = records?.filter((place) => !!place)
    const fitting = found && formForPlaces(found, { formsByResourceType, activeForm, name })
    if (!found && bookingForm.value) return
    const own = reservation.fieldvalues.filter(({ value }) => value !== null && value !== '')
    bookingForm.value =
      fitting ??
      formWithoutPlaces(
        name,
        settings.fields.filter((field) => own.some(({ id }) => id === field.id)),
      )
  }

  const minutes = shallowRef({ preparation: 0, cleanup: 0 })

  async function readMinutes() {
    const mine = lastDerivation
    const [preparation, cleanup] = await Promise.all([
      getMinPreparationTime(reservation),
      getMinCleanupTime(reservation),
    ])
    if (mine === lastDerivation) minutes.value = { preparation, cleanup }
  }

  watch(
    () => [reservation.locations.join(), reservation.services.join()],
    () => {
      void deriveForm()
      readMinutes().catch(console.error)
    },
  )

  const services = computed(() =>
    settings.availableServices.filter(
      ({ locations, categories }) =>
        fits(locations, reservation.locations) && fits(categories, reservation.categories),
    ),
  )
  const fields = computed(() =>
    bookingForm.value
      ? visibleFields({
          form: bookingForm.value,
          definitions: settings.fields,
          reservation,
          groups: (useUserStore().targetUser.groups ?? []).map(({ groupid }) => groupid),
          hasServices: services.value.length > 0,
          serviceCategories: settings.availableServices.flatMap(
            ({ categories }) => categories ?? [],
          ),
        })
      : [],
  )

  // ---- what is in the way

  /** All on which conflicts depend, so that what scripts change is checked too. */
  function checkedPart() {
    const { locations, startdate, enddate, timezone } = reservation
    const { custompreparationtime, customcleanuptime, reservationrecurrence } = reservation
    return JSON.stringify([
      locations,
      startdate,
      enddate,
      timezone,
      custompreparationtime,
      customcleanuptime,
      reservationrecurrence,
      reservation.exceptions,
    ])
  }
  let checked: string | undefined

  async function check(): Promise<Checked> {
    const isFirst = checked === undefined
    checked = checkedPart()
    const [conflicts, locationInfos] = await Promise.all([
      // A reservation that stands already, or was just found free, opens at once.
      (isFirst && !isOccurrence.value) || isSeries.value
        ? []
        : during('availability', findConflicts()),
      during('tags', requeryTags(reservation, options.lastSearchInfo?.searchid)),
    ])
    return { conflicts, locationInfos }
  }

  async function findConflicts(): Promise<LocationConflict[]> {
    const { startdate, enddate, locations, timezone, id } = reservation
    if (!locations.length) return []
    const [preparation, cleanup] = await Promise.all([
      getMaxPreparationTime(reservation),
      getMaxCleanupTime(reservation),
    ])
    const rows = await getLocationsAvailability(
      [...locations],
      convertDateToASPNET(plusMinutes(startdate, -preparation)),
      convertDateToASPNET(plusMinutes(enddate, cleanup)),
      timezone ?? useAuthkitStore().timezone,
    )
    return rows
      .filter(({ reservationid }) => reservationid !== id)
      .map(({ locationid, reservationid }) => ({
        locationID: locationid,
        occurrenceDate: startdate,
        reservationID: reservationid,
      }))
  }

  const series = createActor(
    seriesMachine.provide({
      actors: {
        findConflicts: fromPromise<LocationConflict[]>(async () =>
          isSeries.value ? checkConflicts(buildSave6RequestWithTimezone(reservation)) : [],
        ),
        describe: fromPromise(async () => (recurrenceType.value ? describeSeries() : undefined)),
      },
    }),
  )

  async function describeSeries() {
    const { reservationrecurrence: recurrence, startdate, enddate, id } = reservation
    if (!recurrence) return undefined
    const { customcleanuptime, custompreparationtime } = reservation
    const request = {
      ...recurrence.toRequest(),
      startdate: convertDateToASPNET(startdate),
      enddate: convertDateToASPNET(enddate),
      customcleanuptime,
      custompreparationtime,
    }
    if (!isOccurrence.value) return getRecurrenceSummary(request)
    // What is told of one date is how its series repeats.
    const whole = await getOccurrence({ occurrenceDate: null, occurrenceId: 0, reservationId: id })
    return getRecurrenceSummary({
      ...request,
      startdate: whole.occurrence.startDate,
      enddate: whole.occurrence.endDate,
      recurrencetype: whole.recurrence.recurrencetype ?? request.recurrencetype,
    })
  }

  watch(checkedPart, () => series.send({ type: 'CHECK' }))
  watch(
    () => JSON.stringify([reservation.reservationrecurrence, reservation.startdate]),
    () => series.send({ type: 'DESCRIBE' }),
  )

  // ---- what the administrators' rules say

  async function judge(isSave: boolean, signal: AbortSignal) {
    judgedEdits = edits
    const { INLINE, SAVE, DELETE } = RULE_TYPES
    const kinds = isSave ? [DELETE, INLINE, SAVE] : [INLINE]
    const dates = isSave ? reservation.exceptions.map(dateOfSeries) : []
    for (const kind of kinds) {
      for (const record of [reservation, ...dates]) {
        const asks = isSave ? ask : onlyTell
        const end = await runRules(record, record.locations, [kind], asks, signal)
        if (signal.aborted || end === 'stopped') return false
      }
    }
    draft.takeScriptChanges()
    return true
  }

  /** Nobody is interrupted for what is only a word of advice. */
  const onlyTell: AskAboutRule = (failure, signal) => {
    if (!failure.isOptional) return ask(failure, signal)
    useToastStore().addMessage(failure.text)
    return 'proceed'
  }

  function dateOfSeries(exception: (typeof reservation.exceptions)[number]) {
    const { occurrenceDate, startDate, endDate, skip, locations, ...rest } = exception
    return toTrackedReservation({
      occurrencedate: occurrenceDate,
      startdate: startDate,
      enddate: endDate,
      customcleanuptime: rest.customcleanuptime,
      custompreparationtime: rest.custompreparationtime,
      locations: locations?.map((place) => (typeof place === 'object' ? place.id : place)),
      deleted: skip,
      exceptions: [],
    })
  }

  // ---- how it is saved

  let isAnswerLost = false

  async function save(): Promise<Saved> {
    const [custompreparationtime, customcleanuptime] = await Promise.all([
      getMaxPreparationTime(reservation),
      getMaxCleanupTime(reservation),
    ])
    draft.change({ custompreparationtime, customcleanuptime })
    if (options.onSave) return options.onSave(reservation)
    const isNew = !reservation.id
    const found = isNew && isAnswerLost ? await findSavedReservation(reservation) : undefined
    if (found) return found
    try {
      return await saveReservation(buildSave6RequestWithTimezone(reservation))
    } catch (error) {
      // The server's refusals are no errors of the browser's.
      isAnswerLost = error instanceof Error
      throw error
    }
  }

  function afterSave(saved: Saved) {
    draft.change({ id: saved.id })
    reservation.checkpoint()
    return options.onAfterSave(saved)
  }

  const form = createActor(
    formMachine.provide({
      actors: {
        prepare: fromPromise(async () => {
          readMinutes().catch(console.error)
          await deriveForm()
        }),
        check: fromPromise(check),
        judge: fromPromise(({ input, signal }) => judge(input.isSave, signal)),
        save: fromPromise(save),
      },
      actions: {
        afterSave: ({ context }) => context.saved && afterSave(context.saved),
      },
      guards: {
        isUnjudged: () => judgedEdits !== edits,
        isStale: () => checked !== checkedPart(),
      },
    }),
    { input: { locationInfos: options.lastSearchInfo?.locations ?? [] } },
  )

  const state = shallowRef(form.getSnapshot())
  const seriesState = shallowRef(series.getSnapshot())
  form.subscribe((next) => (state.value = next))
  series.subscribe((next) => (seriesState.value = next))
  form.start()
  series.start()
  onScopeDispose(() => {
    form.stop()
    series.stop()
  })

  const conflicts = computed(() =>
    isSeries.value ? seriesState.value.context.conflicts : state.value.context.conflicts,
  )
  const isSaving = computed(() => state.value.matches('approving') || state.value.matches('saving'))
  const isBusy = computed(
    () =>
      !state.value.matches('ready') ||
      (isSeries.value && seriesState.value.matches({ conflicts: 'checking' })),
  )

  const isOutsideWorkPeriods = computed(() => {
    const { enableworkperiods, workperiods = [] } = bookingForm.value ?? {}
    const { startdate: startTime, enddate: endTime, timezone } = reservation
    if (!enableworkperiods) return false
    const now = toZoneWallClock(useServerClockStore().utcminute, ianaZone(timezone))
    return !matchesWorkPeriodsExactly({ startTime, endTime }, workperiods, now)
  })

  /** Copied reservations can be saved as they are. */
  const isReservationPristine = computed(
    () =>
      isEditMode.value &&
      !useNewReservationStore().bookingFormContext.clipboard &&
      reservation.isPristine,
  )

  const failure = computed((): (Omit<FormFailure, 'step'> & { title: string }) | undefined => {
    const { failure } = state.value.context
    if (failure) return { title: titles[failure.step], error: failure.error }
    const { error } = seriesState.value.context
    if (seriesState.value.matches({ conflicts: 'failed' }))
      return { title: 'outlookui.reservation.checking-conflicts-fail', error }
    if (seriesState.value.matches({ summary: 'failed' }))
      return { title: 'outlookui.reservation.reload-recurrence-summary-fail', error }
    return undefined
  })

  function decide(type: 'RETRY' | 'CANCEL') {
    form.send({ type })
    series.send({ type })
  }

  /** The panel that lies over the form. */
  const overlay = ref<FormOverlay | null>(null)
  const openedLocation = ref<number>()

  function openFor(panel: 'swap' | 'location', locationId: number) {
    openedLocation.value = locationId
    overlay.value = panel
  }

  return proxyRefs({
    draft,
    reservation,
    bookingForm,
    fields,
    services,
    minutes,
    isEditMode,
    isSeries,
    isOccurrence,
    conflicts,
    conflictedLocations: computed(() =>
      reservation.locations.filter((id) =>
        conflicts.value.some(({ locationID }) => locationID === id),
      ),
    ),
    locationInfos: computed(() =>
      state.value.context.locationInfos.filter(({ locationid }) =>
        reservation.locations.includes(locationid),
      ),
    ),
    recurrenceSummary: computed(() => seriesState.value.context.summary),
    isPreparing: computed(() => state.value.matches('preparing')),
    isSaving,
    isBusy,
    isReservationPristine,
    isOutsideWorkPeriods,
    failure,
    retry: () => decide('RETRY'),
    cancel: () => decide('CANCEL'),
    question,
    submit: () => form.send({ type: 'SUBMIT' }),
    overlay,
    /** The place for which it was opened. */
    openedLocation,
    openSwap: (locationId: number) => openFor('swap', locationId),
    openLocation: (locationId: number) => openFor('location', locationId),
  })
}

export type FormOverlay =
  'places' | 'swap' | 'location' | 'hosts' | 'attendees' | 'recurrence' | 'delete'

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

function fits(limits: readonly number[] | undefined, ids: readonly number[]) {
  return !limits?.length || limits.some((id) => ids.includes(id))
}
