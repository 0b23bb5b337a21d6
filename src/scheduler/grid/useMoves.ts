import { onScopeDispose, shallowReactive, watch } from 'vue'
import type { WallClock } from '@/core/dates/clocks'
import { instantOf, toZoneWallClock } from '@/core/dates/dates'
import { formatDate } from '@/core/dates/formatDate'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import {
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { dayWithYear } from '@/forms/dates/dayWithYear'
import { useSettingsStore } from '@/organisation/settingsStore'
import { ianaZone } from '@/profile/ianaZone'
import { useReservationSummaryStore } from '@/reservation-actions/reservationSummaryStore'
import { rescheduled, type Reschedule } from '@/reservation-actions/rescheduled'
import { isOutsideWorkPeriods } from '@/reservations/isOutsideWorkPeriods'
import { failureMessage } from '@/session/failureMessage'
import { useIntlStore } from '@/session/intlStore'
import { keepDraft } from '@/session/keptDraft'
import { signedInPerson } from '@/session/onOtherPerson'
import { hasSessionEnded, takeUnsaved, toText } from '@/session/unsaved'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import { reservationKey } from './reservationBlocks'

/** A reservation with other times or places than before. */
export interface GridChange {
  reservation: ReservationOccurrence
  change: Reschedule
}

interface Moving {
  zone: () => string
  formId: () => number | undefined
  /** The server's code of a place's zone. */
  zoneCodeOf: (place: number) => string | undefined
  nameOf: (place: number) => string | undefined
  /** Offers a change to the reservation's open form. If it returns true, the form will save it. */
  handOver: (change: GridChange) => boolean
  onSaved: (reservation: ReservationOccurrence) => void
  /** Called with the target day when an interrupted move is offered again. */
  onResume: (day: WallClock) => void
  reveal: (reservation: ReservationOccurrence) => void
}

/** Saves moves and resizes, and shows the new position optimistically meanwhile. */
export function useMoves(props: Moving) {
  const moving = shallowReactive(new Map<string, ReservationOccurrence>())
  const summary = useReservationSummaryStore()
  const operations = useOperationHandlerStore()

  // Rules have an overlay of their own, and failures a dialog.
  const isSaving = () => moving.size > 0 && summary.isLoadingState && !summary.isRunningRules
  watch(isSaving, (isOn) => {
    if (isOn) operations.startOperation('move', 'spinner', useIntlStore().t('common.saving'))
    else operations.successOperation('move')
  })
  onScopeDispose(() => operations.successOperation('move'))

  offerLostMove()

  async function move(before: ReservationOccurrence, change: Reschedule) {
    const reservation = changed(before, change)
    if (!reservation || props.handOver({ reservation, change }) || !before.id) return

    const form = useSettingsStore().forms.find(({ id }) => id === props.formId())
    if (form?.enforceworkperiods && isOutsideWorkPeriods(form, reservation)) {
      useToastStore().addMessage(useIntlStore().t('mobile.scheduler.outside-periods'))
      return
    }
    const key = reservationKey(before)
    moving.set(key, reservation)
    const person = signedInPerson()
    const kept = toText(lostMove(before, change, reservation))
    try {
      const outcome = await summary.act('move', before, { change })
      if (outcome === 'done') keep(before, summary.judged ?? reservation)
      if (outcome === 'cancelled' && hasSessionEnded()) keepDraft(person, kept, 'move')
      // After a failure, too: maybe only the answer was lost.
      if (outcome !== 'refused') props.onSaved(before)
    } finally {
      if (moving.get(key) === reservation) moving.delete(key)
    }
  }

  /** Undefined, with a toast, when the change no longer fits the reservation. */
  function changed(before: ReservationOccurrence, change: Reschedule) {
    const base = copyReservation(before)
    // An unsaved reservation takes the time zone of its new place.
    const code = !before.id && change.places && props.zoneCodeOf(change.places.to)
    if (code) base.timezone = code
    try {
      return rescheduled(base, change)
    } catch (error) {
      useToastStore().addMessage(failureMessage(error))
      return undefined
    }
  }

  /** The texts are built in advance, since the end of the session clears the cached place names. */
  function lostMove(
    before: ReservationOccurrence,
    change: Reschedule,
    { utcstartdate, utcenddate, locations }: ReservationOccurrence,
  ) {
    const { t } = useIntlStore()
    const time = t('culture.calendars.standard.patterns.t')
    const text = (date: Date | null | undefined, pattern: string) =>
      formatDate(date, { pattern, timezone: props.zone() })
    const namesOf = (places: readonly number[]) => places.flatMap((id) => props.nameOf(id) ?? [])
    const [day, start, end] = [
      text(utcstartdate, dayWithYear(t)),
      text(utcstartdate, time),
      text(utcenddate, time),
    ]
    return {
      before,
      change,
      name: before.subject || namesOf(before.locations).join(' · '),
      planned: [...namesOf(locations), day, `${start} – ${end}`].join(' · '),
    }
  }

  /**
   * Offers to retry a move that an expired session interrupted, once the same user has signed in
   * again.
   */
  function offerLostMove() {
    const lost = takeUnsaved('move') as ReturnType<typeof lostMove> | undefined
    if (!lost) return
    const { t } = useIntlStore()
    const { change, name, planned } = lost
    const before = toTrackedReservation(lost.before)
    const moved = rescheduled(before, change)
    if (moved.utcstartdate) props.onResume(toZoneWallClock(moved.utcstartdate, props.zone()))
    function moveAgain() {
      props.reveal(moved)
      void move(before, change)
    }
    operations.failOperation({
      title: t('mobile.scheduler.not-moved', { name }),
      errorObj: { message: t('mobile.scheduler.not-moved-message', { planned }) },
      buttons: [
        { typeStyle: 'secondary', buttonText: t('common.cancel') },
        { buttonText: t('common.retry'), action: moveAgain },
      ],
    })
  }

  /** Writes the saved values into the loaded record, until the next read replaces them. */
  function keep(record: ReservationOccurrence, saved: ReservationOccurrence) {
    const { locations } = saved
    const zone = ianaZone(saved.timezone)
    // Rules change the wall clocks, and leave the instants as they were.
    const utcstartdate = instantOf(saved.startdate, zone, saved.utcstartdate)
    const utcenddate = instantOf(saved.enddate, zone, saved.utcenddate)
    record.locations.splice(0, Infinity)
    record.locations.push(...locations)
    Object.assign(record, {
      utcstartdate,
      utcenddate,
      startdate: toZoneWallClock(utcstartdate, props.zone()),
      enddate: toZoneWallClock(utcenddate, props.zone()),
    })
  }

  return { moving, move }
}
