import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { parseScannedUrl, SCAN_ACTIONS, type ScannedUrlAction } from '@/core/appLinks'
import { parseServerDate, toServerIsoString } from '@/core/dates/dates'
import { locationqrCodeScanned, qrCodeScanned } from '@/core/endpoints/panels'
import { noteWish } from '@/core/navigation'
import { mergeReservations } from '@/core/records/reservations/mergeReservations'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { LOCATION_INFO_SLIDE_UP } from '@/location-profiles/profilePanels'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { findOccurrence, readOccurrence } from '@/reservation-actions/loadOccurrence'
import type { ActionName } from '@/reservation-actions/reservationActions'
import {
  SUMMARY_SLIDE_UP,
  useReservationPanelsStore,
} from '@/reservation-actions/reservationPanelsStore'
import { useReservationSummaryStore } from '@/reservation-actions/reservationSummaryStore'
import { actionsOfLinks } from '@/reservation-actions/actionsOfLinks'
import { useSyncDataStore } from '@/reservations/sync/syncDataStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { failureMessage } from '@/session/failureMessage'
import { useIntlStore } from '@/session/intlStore'
import { Refusal } from '@/session/saveFailure'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { useWhenPopped } from '@/ui/panels/useWhenPopped'
import { useToastStore, type QueuedToast } from '@/ui/toasts/toastStore'
import { usePanelRegistration } from './usePanelRegistration'

export const SCANNED_LOCATIONS_SLIDE_UP = 'SCANNED_LOCATIONS_SLIDE_UP'

export type LinkActions = ReturnType<typeof useLinkActions>

/**
 * Handles scanned codes and links of the custom scheme. Render `LinkActionPanels` with the result.
 *
 * Scanning is deliberate, so a code's action runs at once. Anybody can send a link, so a link only
 * shows its reservation and offers the action as a button.
 */
export function useLinkActions(source: 'scanned' | 'opened') {
  const panels = useReservationPanelsStore()
  const navigator = useSlideUpNavigatorStore()
  const registration = usePanelRegistration()

  const running = shallowRef<symbol>()
  /** The reservation or the places of the last code or link. */
  const reservation = shallowRef<ReservationOccurrence>()
  const places = ref<number[]>([])
  /** The panel opened here for `places`. Tracked because pages open panels with the same name. */
  const placesPanel = ref<string>()
  useWhenPopped(
    () => placesPanel.value,
    () => (placesPanel.value = undefined),
  )
  /** The reservation shown in the end-or-extend dialog. */
  const ending = shallowRef<ReservationOccurrence>()

  // A late response must not open a panel over the next page.
  onScopeDispose(() => (running.value = undefined))

  /** Only the latest call shows its result. Resolves to false if a retry may help. */
  async function follow(link: string) {
    const mine = (running.value = Symbol())
    const isSamePage = noteWish()
    const isStillWanted = () => running.value === mine && isSamePage()
    useToastStore().dismiss(told)
    try {
      const show = await react(link)
      if (isStillWanted()) show?.()
      return true
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error)
      if (isStillWanted()) tell(error)
      return error instanceof Refusal
    } finally {
      if (running.value === mine) running.value = undefined
    }
  }

  /** Handles the link, and returns a function that shows the result. */
  async function react(link: string, isAnswer = false): Promise<(() => void) | undefined> {
    const asked = parseScannedUrl(link)
    if (!asked) throw refusal('mobile.scanner.no-use')
    const isOwn = !('dbtoken' in asked) || asked.dbtoken === useAuthkitStore().dbtoken
    // A link in the server's response is trusted, whichever `dbtoken` it has.
    if (!isOwn && !isAnswer) throw refusal('mobile.scanner.other-organisation')
    if (source === 'scanned' && (await register(asked))) return undefined
    switch (asked.action) {
      case SCAN_ACTIONS.PANEL: {
        const locationid = Number(asked.locationid) || 0
        return answer(await qrCodeScanned({ locationid, deviceid: asked.deviceid }))
      }
      case SCAN_ACTIONS.LOCATION:
        return answer(await locationqrCodeScanned({ locationid: Number(asked.locationid) }))
      case SCAN_ACTIONS.CREATE:
        return findPlaces([asked.locationid].flat().map(Number))
      case 'none':
      case 'home':
        // These links only open the application.
        if (source === 'opened') return undefined
    }
    if ('reservationid' in asked) return actOn(asked)
    throw refusal('mobile.scanner.no-use')
  }

  /** Follows the link that the server returned for a place's or a room panel's code. */
  function answer(link?: string) {
    if (link) return react(link, true)
    forget()
    throw refusal('mobile.scanner.nothing-here')
  }

  /** Handles the code as a step of a room panel's registration; false if it isn't one. */
  async function register(asked: ScannedUrlAction) {
    switch (asked.action) {
      case SCAN_ACTIONS.PANEL_REGISTER:
        await registration.start(asked)
        return true
      case SCAN_ACTIONS.PANEL_CONFIRMATION:
        if (!(await registration.confirm(asked))) throw refusal('mobile.scanner.panel-first-step')
        return true
      case SCAN_ACTIONS.LOCATION:
        if (!registration.hint.value) return false
        if (!(await registration.choosePlace(asked.locationid)))
          throw refusal('mobile.scanner.nothing-here')
        return true
    }
    registration.end()
    return false
  }

  async function findPlaces(ids: number[]) {
    const found = await Promise.all(ids.filter(Boolean).map(useLocationInfoStore().loadById))
    const known = found.flatMap((place) => place?.id ?? [])
    if (!known.length) throw refusal('mobile.scanner.nothing-here')
    return () => {
      forget()
      places.value = known
      showPlaces()
    }
  }

  async function actOn(asked: Extract<ScannedUrlAction, { reservationid: string }>) {
    const address = { reservationid: asked.reservationid, occurrencedate: dateOf(asked) }
    const found = await readOccurrence(address)
    if (asked.action === SCAN_ACTIONS.END_NOW)
      return () => {
        navigator.popAll()
        ending.value = found
      }
    const isEnrolment = asked.action === SCAN_ACTIONS.ENROL
    const name = isEnrolment ? 'enrol' : actionsOfLinks.get(asked.action)
    // Scanning again after the check-in only shows the reservation.
    if (!name || (name === 'checkIn' && found.checkedinby)) return () => showReservation(found)
    const summary = useReservationSummaryStore()
    if (source === 'opened') {
      const isPossible = summary.waysTo(name, found).length > 0
      return () => {
        showReservation(found, name)
        if (!isPossible) tell(refusal('mobile.scanner.not-now'))
      }
    }
    // The server validates the other actions and explains a refusal, but doesn't check this one.
    if (name === 'confirmAttendance' && !summary.waysTo(name, found).length)
      return () => {
        showReservation(found)
        tell(refusal('mobile.scanner.not-now'))
      }
    if ((await summary.act(name, found)) === 'refused') return undefined
    const changed = await readOccurrence(address)
    return () => showReservation(changed)
  }

  /** Opens the summary panel, with the `wanted` action as its highlighted button. */
  function showReservation(shown: ReservationOccurrence, wanted?: ActionName) {
    forget()
    reservation.value = shown
    navigator.popAll()
    panels.open(
      SUMMARY_SLIDE_UP,
      shown,
      () => refresh(shown),
      wanted && (() => useReservationSummaryStore().waysTo(wanted, shown)[0]),
    )
  }

  async function refresh(shown: ReservationOccurrence) {
    useSyncDataStore().syncNow()
    const now = await findOccurrence(shown)
    if (now) mergeReservations(shown, now)
    // Deleted from its panel.
    else if (reservation.value === shown) forget()
  }

  function showPlaces() {
    const panel = places.value.length > 1 ? SCANNED_LOCATIONS_SLIDE_UP : LOCATION_INFO_SLIDE_UP
    navigator.popAll()
    navigator.push(panel)
    placesPanel.value = panel
  }

  function forget() {
    ending.value = undefined
    reservation.value = undefined
    places.value = []
  }

  return {
    isRunning: computed(() => !!running.value),
    reservation,
    places,
    placesPanel,
    ending,
    registration,
    follow,
    showReservation,
    showPlaces,
  }
}

function refusal(text: string) {
  return new Refusal(useIntlStore().t(text))
}

let told: QueuedToast | undefined

/** Shows an error toast in place of the previous one, since a code may stay in view for long. */
function tell(error: unknown) {
  const toast = useToastStore()
  toast.dismiss(told)
  const unknown = 'mobile.scanner.no-use'
  toast.addMessage(failureMessage(error, unknown))
  told = toast.toastsList.at(-1)
}

/** The link's wall-clock date. Without one, 1970 asks for the current or next occurrence. */
function dateOf({ occurrencedate }: { occurrencedate: string | null }) {
  const date = parseServerDate(occurrencedate ?? '')
  return toServerIsoString(Number.isNaN(date.getTime()) ? new Date(0) : date)
}
