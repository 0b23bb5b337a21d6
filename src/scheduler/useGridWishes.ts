import { useResizeObserver, whenever } from '@vueuse/core'
import { addMinutes } from 'date-fns'
import { nextTick, shallowRef, watch, type ShallowRef } from 'vue'
import type { Instant } from '@/core/dates/clocks'
import type { LocationRecord } from '@/core/records/places/location'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useClipboardStore } from '@/reservations/clipboardStore'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'
import type { GridClipboard } from './grid/gridClipboard'
import type ReservationGrid from './grid/ReservationGrid.vue'
import { reservationKey } from './grid/reservationBlocks'
import { bookFreeTime, bookingZone, pasteInto, wallClocks } from './newReservations'
import type { FreeTime } from './sidePanelMachine'
import type { Scheduler } from './useScheduler'

type Grid = Readonly<ShallowRef<InstanceType<typeof ReservationGrid> | null>>

/** What people ask for on the grid, as far as it is done beside it. */
export function useGridWishes(
  scheduler: Scheduler,
  grid: Grid,
  /** What the grid fills. */
  area: Readonly<ShallowRef<HTMLElement | null>>,
) {
  const { side, places, day } = scheduler
  const clipboard = shallowRef<GridClipboard | null>(null)
  // Copied in the summary's options.
  watch(
    () => useClipboardStore().reservation,
    (reservation) => {
      if (reservation) clipboard.value = { reservation, isCut: false }
    },
  )
  let latest = 0

  /** The panel takes a part of the grid, and must not take what it is about. */
  async function reveal(place: number, at: Instant) {
    revealed = { place, at }
    await nextTick()
    grid.value?.reveal({ place, at })
  }
  let revealed: { place: number; at: Instant } | undefined
  // It may have to be fetched first.
  useResizeObserver(area, () => {
    if (revealed && !side.state.matches('hidden')) grid.value?.reveal(revealed)
    revealed = undefined
  })

  // Its form has come back after a reload.
  whenever(
    () => side.resumedAt && places.state === 'ready' && grid.value,
    () => {
      const [place] = side.formReservation?.locations ?? []
      if (place && side.resumedAt) void reveal(Number(place), addMinutes(side.resumedAt, 60))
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
      void reveal(place, reservation.utcenddate ?? (reservation.enddate as Date))
    })
  }

  /** Found by a search: its place may be far off. */
  function openFound(reservation: ReservationOccurrence) {
    const start = reservation.utcstartdate ?? (reservation.startdate as Date)
    side.leaveForm(() => {
      side.send({ type: 'SHOW_SUMMARY', reservation })
      places.pin()
      const [place] = reservation.locations
      if (place) void reveal(Number(place), addMinutes(start, -60))
    })
  }

  /** One that is being made moves there; else it is for the copied one, or a new one. */
  function choose(freeTime: FreeTime) {
    latest++
    if (clipboard.value && !clipboard.value.isCut)
      return side.leaveForm(() => side.send({ type: 'OFFER_PASTE', freeTime }))
    if (side.formApi && !side.formApi.reservation.id) return moveDraft(freeTime)
    side.leaveForm(() => create(freeTime))
    return undefined
  }

  function create(freeTime: FreeTime) {
    const place = places.byId.get(freeTime.place)
    const reservation = bookFreeTime(freeTime, place, places.formId)
    side.send({ type: 'EDIT_RESERVATION', reservation })
    void reveal(freeTime.place, freeTime.end)
  }

  /** As long as the copied one, wherever the chosen time ends. */
  function pasteChosen() {
    const { freeTime } = side
    if (!freeTime || !clipboard.value) return
    const { reservation } = clipboard.value
    const start = reservation.utcstartdate ?? reservation.startdate
    const end = reservation.utcenddate ?? reservation.enddate
    const length = end.getTime() - start.getTime()
    void paste({
      reservation,
      ...freeTime,
      end: new Date(freeTime.start.getTime() + length),
    })
  }

  function createNew() {
    const { freeTime } = side
    clipboard.value = null
    if (freeTime) create(freeTime)
  }

  function moveDraft({ place, start, end }: FreeTime) {
    const timezone = bookingZone(places.byId.get(place))
    const { startTime, endTime } = wallClocks({ start, end }, timezone)
    changeForm({ locations: [place], startdate: startTime, enddate: endTime, timezone })
  }

  function changeForm(
    changes: Parameters<NonNullable<typeof side.formApi>['updateReservationData']>[0],
  ) {
    side.formApi?.updateReservationData(changes)
    side.takeDraft()
  }

  /** Nothing is saved yet: the form opens with it. */
  async function paste({
    reservation,
    ...freeTime
  }: FreeTime & { reservation: ReservationOccurrence }) {
    const mine = ++latest
    try {
      const pasted = await pasteInto(freeTime, reservation)
      if (mine !== latest) return
      side.leaveForm(() => {
        clipboard.value = null
        side.send({ type: 'EDIT_RESERVATION', reservation: pasted })
        void reveal(freeTime.place, freeTime.end)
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

  /** An open form takes up what is pulled on the grid: it is saved there. */
  function handOver({ reservation }: { reservation: ReservationOccurrence }) {
    if (!isInForm(reservation)) return false
    const { locations, startdate, enddate, timezone } = reservation
    changeForm({ locations, startdate, enddate, timezone: timezone ?? undefined })
    return true
  }

  /** Saved from the grid, or maybe: the next read tells. */
  function takeChanged() {
    day.refresh()
    scheduler.news++
    scheduler.askNow()
  }

  /** Only that one goes, whatever else is open. */
  function takeDeleted(reservation: ReservationOccurrence) {
    const { reservation: own } = side
    if (own && reservationKey(own) === reservationKey(reservation))
      side.send({ type: 'CLOSE_FORM' })
    day.drop(reservation)
    scheduler.askNow()
  }

  return {
    clipboard,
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
