import { useResizeObserver, whenever } from '@vueuse/core'
import { addMinutes } from 'date-fns'
import { nextTick, type ShallowRef } from 'vue'
import type { Instant } from '@/core/dates/clocks'
import type { LocationRecord } from '@/core/records/places/location'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { ianaZone } from '@/profile/ianaZone'
import { useClipboardStore } from '@/reservations/clipboardStore'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'
import type ReservationGrid from './grid/ReservationGrid.vue'
import { reservationKey, timesFrom, timesOf } from './grid/reservationBlocks'
import type { GridChange } from './grid/useMoves'
import { bookFreeTime, bookingZone, pasteInto, wallClocks } from './newReservations'
import { timesOnDay } from './seriesDates'
import type { FreeTime } from './sidePanelMachine'
import { useCutNotice } from './useCutNotice'
import type { Scheduler } from './useScheduler'

type Grid = Readonly<ShallowRef<InstanceType<typeof ReservationGrid> | null>>

/** Handles the grid's events that involve the side panel: open, select, paste, move. */
export function useGridWishes(
  scheduler: Scheduler,
  grid: Grid,
  /** The grid's container. */
  area: Readonly<ShallowRef<HTMLElement | null>>,
) {
  const { side, places, day } = scheduler
  const clipboard = useClipboardStore()
  useCutNotice()
  // After a cut, the copy panel has nothing left to offer.
  whenever(
    () => side.state.matches('copy') && !clipboard.reservation,
    () => side.send({ type: 'CLOSE_FORM' }),
  )
  let latest = 0

  /** Scrolls the target into view, since the side panel narrows the grid. */
  async function reveal(target: Partial<FreeTime>) {
    revealed = target
    await nextTick()
    grid.value?.reveal(target)
  }
  let revealed: Partial<FreeTime> | undefined
  // The panel is loaded lazily, so scroll again once the grid has narrowed.
  useResizeObserver(area, () => {
    if (revealed && !side.state.matches('hidden')) grid.value?.reveal(revealed)
    revealed = undefined
  })

  function revealWithHourBefore(place: number, start: Instant) {
    void reveal({ place: Number(place), start: addMinutes(start, -60) })
  }

  // Scroll to the reservation whose form was restored after a reload.
  whenever(
    () => side.resumedAt && places.state === 'ready' && grid.value,
    () => {
      const [place] = side.formReservation?.locations ?? []
      if (place && side.resumedAt) revealWithHourBefore(place, side.resumedAt)
    },
    { once: true },
  )

  function isInForm(reservation: ReservationOccurrence) {
    const { reservation: own } = side
    return !!side.formApi && !!own && reservationKey(own) === reservationKey(reservation)
  }

  function open(reservation: ReservationOccurrence, place: number) {
    if (isInForm(reservation)) return
    latest++
    side.leaveForm(() => {
      side.send({ type: 'SHOW_SUMMARY', reservation })
      // With places as columns, the panel covers none of its time.
      void reveal({ place, ...(scheduler.display.view !== 'Day' && timesOf(reservation)) })
    })
  }

  /** Opens a search result, adding its places to the grid if they are missing. */
  function openFound(reservation: ReservationOccurrence) {
    side.leaveForm(() => {
      side.send({ type: 'SHOW_SUMMARY', reservation })
      places.pin()
      const [place] = reservation.locations
      if (place) revealWithHourBefore(place, timesOf(reservation).start)
    })
  }

  /** A time was selected: offer to paste, move the unsaved reservation there, or start a new one. */
  function choose(freeTime: FreeTime) {
    latest++
    if (clipboard.reservation)
      return side.leaveForm(() => side.send({ type: 'OFFER_PASTE', freeTime }))
    if (side.formApi && !side.formApi.reservation.id) return moveDraft(freeTime)
    side.leaveForm(() => create(freeTime))
    return undefined
  }

  function create(freeTime: FreeTime) {
    const place = places.byId.get(freeTime.place)
    const reservation = bookFreeTime(freeTime, place, places.formId)
    side.send({ type: 'EDIT_RESERVATION', reservation })
    void reveal(freeTime)
  }

  /** Pastes with the copied reservation's length, ignoring the end of the selection. */
  function pasteChosen() {
    const { freeTime } = side
    const { reservation } = clipboard
    if (freeTime && reservation)
      void paste({ reservation, place: freeTime.place, ...timesFrom(freeTime.start, reservation) })
  }

  function createNew() {
    const { freeTime } = side
    clipboard.clear()
    if (freeTime) create(freeTime)
  }

  function moveDraft({ place, start, end }: FreeTime) {
    const timezone = bookingZone(places.byId.get(place))
    const { startTime, endTime } = wallClocks({ start, end }, timezone)
    side.formApi?.propose([place], {
      start: startTime,
      end: endTime,
      utcstart: start,
      utcend: end,
      timezone,
    })
    side.takeDraft()
  }

  function changeForm(
    changes: Parameters<NonNullable<typeof side.formApi>['updateReservationData']>[0],
  ) {
    side.formApi?.updateReservationData(changes)
    side.takeDraft()
  }

  /** Opens the form with the pasted copy, without saving it. */
  async function paste({
    reservation,
    ...freeTime
  }: FreeTime & { reservation: ReservationOccurrence }) {
    const mine = ++latest
    const { content } = clipboard
    try {
      const pasted = await pasteInto(freeTime, reservation)
      if (mine !== latest) return
      side.leaveForm(() => {
        // Keep what was copied or cut while this was loading.
        if (clipboard.content === content) clipboard.clear()
        side.send({ type: 'EDIT_RESERVATION', reservation: pasted })
        void reveal(freeTime)
      })
    } catch (error) {
      if (mine === latest) useToastStore().addMessage(failureMessage(error))
    }
  }

  function toggleLocation({ id }: LocationRecord) {
    const form = side.formApi
    if (!form) return
    if (form.reservation.locations.includes(id)) form.removeLocation(id)
    else form.addLocations(id)
    side.takeDraft()
  }

  /** Passes a drag or resize to the reservation's open form. False if there is none. */
  function handOver({ reservation, change }: GridChange) {
    const { locations, startdate, enddate, utcstartdate, utcenddate, timezone } = reservation
    const form = side.formApi?.reservation
    if (form?.id === reservation.id && side.state.matches({ edit: 'series' })) {
      // Whichever date was dragged, the series keeps its first day.
      changeForm({
        ...(change.places && { locations }),
        ...((change.start || change.end) &&
          timesOnDay(form.startdate, reservation, ianaZone(form.timezone))),
      })
      return true
    }
    if (!isInForm(reservation)) return false
    changeForm({
      locations,
      startdate,
      enddate,
      utcstartdate,
      utcenddate,
      timezone: timezone ?? undefined,
    })
    return true
  }

  /** Reloads after a change on the grid, also one whose outcome is unknown. */
  function takeChanged() {
    day.reload()
    scheduler.news++
    scheduler.askNow()
  }

  /** Closes the side panel only if it shows the deleted reservation. */
  function takeDeleted(reservation: ReservationOccurrence) {
    const { reservation: own } = side
    if (own && reservationKey(own) === reservationKey(reservation))
      side.send({ type: 'CLOSE_FORM' })
    day.drop(reservation)
    scheduler.askNow()
  }

  return {
    open,
    openFound,
    choose,
    paste,
    pasteChosen,
    createNew,
    toggleLocation,
    handOver,
    takeChanged,
    takeDeleted,
  }
}
