import { useMachine } from '@xstate/vue'
import { watchDebounced } from '@vueuse/core'
import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { fromPromise } from 'xstate'
import { RECURRENCE_TYPES } from '@/core/codes'
import { zonedWallClockToUtc } from '@/core/dates/dates'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { ianaZone } from '@/profile/ianaZone'
import { loadOccurrence } from '@/reservation-actions/loadOccurrence'
import type ReservationForm from '@/reservation-form/ReservationForm.vue'
import { resetReservationToTimezone } from '@/reservation-form/draft/resetReservationToTimezone'
import { touchedFields } from '@/reservation-form/draft/touchedFields'
import { takeUnsavedForm } from '@/reservation-form/draft/unsavedForm'
import { useDiscardQuestion } from '@/reservation-form/useDiscardQuestion'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'
import { reservationKey } from './grid/reservationBlocks'
import { dateOfSeries } from './seriesDates'
import { sidePanelMachine, type SidePanelEvent } from './sidePanelMachine'

/** Milliseconds from the last change in the form until the grid shows it. */
const FORM_SHOWS_AFTER = 500

export type FormApi = InstanceType<typeof ReservationForm>['formApi']

/** The side panel's state, kept in step with the loaded reservations. */
export function useSidePanel(loaded: () => readonly ReservationOccurrence[]) {
  const { snapshot, send } = useMachine(
    sidePanelMachine.provide({
      actors: {
        loadEdited: fromPromise(({ input: { reservation, isSeries } }) =>
          reservation ? loadOccurrence(reservation, isSeries) : Promise.reject(new Error('None')),
        ),
      },
      actions: {
        tellFailure: (_, { error }) => useToastStore().addMessage(failureMessage(error)),
      },
    }),
  )
  const context = computed(() => snapshot.value.context)
  const isOccurrence = computed(() => snapshot.value.matches({ edit: 'occurrence' }))

  /** The latest loaded version of the selected reservation. */
  const current = computed(() => {
    const { reservation } = context.value
    const key = reservation?.id && reservationKey(reservation)
    return key ? loaded().find((each) => reservationKey(each) === key) : undefined
  })

  /** The form's initial reservation, with wall clocks of its own time zone. */
  const formReservation = shallowRef<ReservationOccurrence>()
  /** Changes to remount the form: for another reservation, or a newer version of it. */
  const formKey = ref(0)
  const formApi = shallowRef<FormApi>()
  const form = computed(() => formApi.value?.reservation)
  /** A copy of the form's unsaved reservation. */
  const draft = shallowRef<ReservationOccurrence>()

  function fillForm(reservation?: ReservationOccurrence) {
    formApi.value = undefined
    draft.value = undefined
    formReservation.value = reservation && resetReservationToTimezone(reservation)
    formKey.value++
  }
  watch(() => context.value.edited, fillForm, { flush: 'sync' })

  function takeDraft() {
    const { value } = form
    const hasDraft = value && (!value.id || !value.isPristine)
    draft.value = hasDraft ? copyReservation(value.propertiesToSync) : undefined
  }
  watchDebounced(() => form.value?.transforms.at(-1), takeDraft, { debounce: FORM_SHOWS_AFTER })

  /** The draft as the grid shows it: of a series, the date on the shown day. */
  const shownDraft = computed(() => {
    const { value } = draft
    if (!value || isOccurrence.value) return value
    const date = current.value ?? loaded().find(({ id }) => id === value.id)
    return date && dateOfSeries(date, value, ianaZone(value.timezone))
  })

  /** Whether the form has unsaved changes. */
  const isChanged = () => touchedFields(form.value).length > 0

  // Reload the open form when somebody else changes the reservation, unless the user has edited it.
  watch(
    () => isOccurrence.value && current.value && JSON.stringify(current.value),
    async (next, former) => {
      const { edited } = context.value
      if (!next || !former || !current.value || isChanged()) return
      const fresh = await loadOccurrence(current.value).catch(() => undefined)
      if (fresh && edited === context.value.edited && !isChanged()) fillForm(fresh)
    },
  )

  // Restore a form that a reload or an expired session interrupted.
  const unsaved = takeUnsavedForm()
  if (unsaved.reservation) {
    const { id, reservationrecurrence } = unsaved.reservation
    const type = reservationrecurrence?.recurrencetype ?? RECURRENCE_TYPES.NONE
    const isOne = !id || type === RECURRENCE_TYPES.NONE || type === RECURRENCE_TYPES.OCCURRENCE
    send({
      type: isOne ? 'EDIT_RESERVATION' : 'RESUME_SERIES',
      reservation: unsaved.reservation,
    })
  }

  const { asked, answer, leaveForm } = useDiscardQuestion(isChanged)

  return proxyRefs({
    state: snapshot,
    send: (event: SidePanelEvent) => send(event),
    leaveForm,
    /** Set while the "discard changes?" dialog is open. */
    asked,
    answer,
    freeTime: computed(() => context.value.freeTime),
    reservation: computed(() => current.value ?? context.value.reservation),
    /** The reservation to highlight: the draft, or else the saved one if it is still on this day. */
    selected: computed(() => {
      const { reservation } = context.value
      const saved = shownDraft.value ?? current.value
      if (saved || !reservation || reservation.id) return saved ?? null
      // A new reservation has an id once its form has found its own save, whose answer was lost.
      const id = form.value?.id
      return id ? (loaded().find((each) => each.id === id) ?? null) : reservation
    }),
    formReservation,
    /** The start of the reservation whose form was restored. */
    resumedAt:
      unsaved.reservation &&
      zonedWallClockToUtc(
        unsaved.changes?.startdate ?? unsaved.reservation.startdate,
        ianaZone(unsaved.changes?.timezone ?? unsaved.reservation.timezone),
      ),
    /** What a reload interrupted in the form that is open. */
    unsavedForm: computed(() =>
      context.value.edited === unsaved.reservation ? unsaved : undefined,
    ),
    formKey,
    formApi,
    /** Shows the form's changes on the grid without the debounce. */
    takeDraft,
  })
}
