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
 * Does what codes and links of the custom scheme ask for. Show `LinkActionPanels` beside it.
 *
 * Whoever holds a code before their camera wants what it says. A link may come from anybody: it
 * shows what it is about and offers the action, for the person to press.
 */
export function useLinkActions(source: 'scanned' | 'opened') {
  const panels = useReservationPanelsStore()
  const navigator = useSlideUpNavigatorStore()
  const registration = usePanelRegistration()

  const running = shallowRef<symbol>()
  /** What the last code or link stood for. */
  const reservation = shallowRef<ReservationOccurrence>()
  const places = ref<number[]>([])
  /** The panel that shows them. Pages open places of their own under the same name. */
  const placesPanel = ref<string>()
  useWhenPopped(
    () => placesPanel.value,
    () => (placesPanel.value = undefined),
  )
  /** To be ended or given more time, as the person decides. */
  const ending = shallowRef<ReservationOccurrence>()

  // What comes too late must not open over the next page.
  onScopeDispose(() => (running.value = undefined))

  /** The newest wish wins. Answers false when another try may help. */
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

  /** Answers what to show in the end. */
  async function react(link: string, isAnswer = false): Promise<(() => void) | undefined> {
    const asked = parseScannedUrl(link)
    if (!asked) throw refusal('mobile.scanner.no-use')
    const isOwn = !('dbtoken' in asked) || asked.dbtoken === useAuthkitStore().dbtoken
    // The server names places and reservations of its own, however it calls itself.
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
        // A link has opened the application, which is all that it is for.
        if (source === 'opened') return undefined
    }
    if ('reservationid' in asked) return actOn(asked)
    throw refusal('mobile.scanner.no-use')
  }

  /** What the server says that a place's or a panel's code stands for. */
  function answer(link?: string) {
    if (link) return react(link, true)
    forget()
    throw refusal('mobile.scanner.nothing-here')
  }

  /** Whether the code was a step on the way of a room panel to its place. */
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
    // Whoever scans the code at their place once more has long been checked in.
    if (!name || (name === 'checkIn' && found.checkedinby)) return () => showReservation(found)
    const summary = useReservationSummaryStore()
    if (source === 'opened') {
      const isPossible = summary.waysTo(name, found).length > 0
      return () => {
        showReservation(found, name)
        if (!isPossible) tell(refusal('mobile.scanner.not-now'))
      }
    }
    // The server knows best what is possible, and says why not; but this it does not check.
    if (name === 'confirmAttendance' && !summary.waysTo(name, found).length)
      return () => {
        showReservation(found)
        tell(refusal('mobile.scanner.not-now'))
      }
    if ((await summary.act(name, found)) === 'refused') return undefined
    const changed = await readOccurrence(address)
    return () => showReservation(changed)
  }

  /** With an action, that is the one to press. */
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

/** In place of what was told before, since a code may stay before the camera for long. */
function tell(error: unknown) {
  const toast = useToastStore()
  toast.dismiss(told)
  const unknown = 'mobile.scanner.no-use'
  toast.addMessage(failureMessage(error, unknown))
  told = toast.toastsList.at(-1)
}

/** The wall clock of the link; 1970 asks for what comes next. */
function dateOf({ occurrencedate }: { occurrencedate: string | null }) {
  const date = parseServerDate(occurrencedate ?? '')
  return toServerIsoString(Number.isNaN(date.getTime()) ? new Date(0) : date)
}
