import { computed, proxyRefs, ref, shallowReactive, shallowRef, watch } from 'vue'
import { createActor, fromPromise } from 'xstate'
import { useChart } from '@/core/useChart'
import { getLocationsInfo } from '@/core/endpoints/placeSearch'
import { go } from '@/core/navigation'
import { isLocationHidden } from '@/core/places/locationFields'
import { isSame } from '@/core/records/recordCopy'
import type { LastSearchInfo } from '@/core/records/places/locationSearch'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { emptyStart } from '@/reservations/bookingStart'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { reservationInProgress } from '@/reservations/reservationInProgress'
import { readHolds } from '@/saving/readHolds'
import { useIntlStore } from '@/session/intlStore'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import { useFilterSummary } from './filters/useFilterSummary'
import { startBooking } from '@/start-booking/startBooking'
import { judgePlaces } from './judgePlaces'
import { searchMachine } from './searchMachine'
import { takeReply, type SearchResults } from './searchReply'
import { searchRequest } from './searchRequests'
import { useCriteria, type SearchStart } from './useCriteria'

/** The search for a place: its criteria, its results, and the hand-over to the form. */
export type Booking = ReturnType<typeof useBooking>

export interface BookingGiven {
  /** An existing reservation to find other places for; defaults to the booking in progress. */
  reservation?: ReservationOccurrence
  /** The initial search criteria for an existing reservation. */
  start?: Partial<SearchStart>
  /** Places that aren't offered. */
  excludedLocations?: readonly number[]
}

/** Starts searching immediately, and stops when the calling component unmounts. */
export function useBooking(given: BookingGiven = {}) {
  const locationFilters = useLocationFiltersStore()
  const places = useLocationInfoStore()
  const newReservation = useNewReservationStore()
  const criteria = useCriteria(startNow, searchAgain)
  const { reservation, chosenFilters, formId, wishes } = criteria

  function startNow(): SearchStart {
    const { reservation } = given
    if (reservation) return { ...emptyStart(), ...given.start, reservation, isNew: false }
    startBooking()
    const start = newReservation.bookingFormContext
    const reserved = reservationInProgress()
    // The search keeps its own copy of these, so clear them in the store.
    newReservation.updateBookingFormContext({
      near: [],
      neargroups: [],
      scope: null,
      buildings: [],
      forceNewBookingForm: false,
    })
    return { ...start, reservation: reserved, isNew: true }
  }

  async function load(held?: SearchResults) {
    await criteria.completeForm()
    const id = formId.value
    const allFilters = { ...locationFilters.allFilters, [id]: chosenFilters.value }
    const wanted = { ...wishes, formId: id, filters: allFilters }
    const request = searchRequest(wanted, reservation.value, held)
    const reply = await getLocationsInfo(request)
    // Load the places' details in parallel with the availability check.
    for (const { locationid } of reply.locations) void readPlace(locationid)
    return takeReply(request, reply, held)
  }

  /** Places that administrators hide from searches. */
  const hiddenIds = shallowReactive(new Set<number>())

  async function readPlace(id: number) {
    // On failure, the place's card requests it again.
    const place = await places.loadById(id).catch(() => null)
    if (isLocationHidden(place)) hiddenIds.add(id)
  }

  const readHoldsAt = (places: readonly number[]) => readHolds(reservation.value, places)

  criteria.followZone()
  const search = createActor(
    searchMachine.provide({
      actors: {
        load: fromPromise(({ input }) => load(input)),
        readHolds: fromPromise(({ input }) => readHoldsAt(idsOf(input))),
        judge: fromPromise(({ input, signal }) =>
          judgePlaces(idsOf(input.results), reservation.value, input.verdicts, signal),
        ),
      },
    }),
  )
  const snapshot = useChart(search)
  search.start()

  function searchAgain() {
    criteria.followZone()
    search.send({ type: 'SEARCH' })
  }

  const context = computed(() => snapshot.value.context)
  const results = computed(() => context.value.results)
  const isResting = computed(() => snapshot.value.matches('resting'))

  // Load the filter fields and location groups in parallel with the search.
  locationFilters.getLocationFilters2().catch(console.error)
  places.getLocationsGroupsList().catch(console.error)

  /**
   * After the first search, adds newly created places to stored filters that select their group.
   * Runs in the background.
   */
  const endOfFirstSearch = watch(isResting, async () => {
    endOfFirstSearch()
    if (
      !Object.values(locationFilters.allFilters).some(
        ({ locationfilter }) => locationfilter?.length,
      )
    )
      return
    const former = chosenFilters.value.locationfilter
    try {
      await locationFilters.checkAndExpandLocationHierarchy()
    } catch (error) {
      console.error(error)
    }
    // The user may have chosen a place and left the page by now.
    if (search.getSnapshot().status !== 'active') return
    const hasGrown = !isSame(former, chosenFilters.value.locationfilter)
    if (criteria.followZone() || hasGrown) search.send({ type: 'SEARCH' })
  })

  // Remember the last chosen form for when the user comes back.
  watch(criteria.wantedFormId, (bookingFormId) => {
    if (!given.reservation) newReservation.updateBookingFormContext({ bookingFormId })
  })
  watch(
    () => newReservation.bookingFormContext,
    ({ forceNewBookingForm, bookingFormId }, former) => {
      if (given.reservation) return
      if (forceNewBookingForm) criteria.begin()
      // Other code, such as the chat, has set another form.
      else if (bookingFormId && ![former.bookingFormId, formId.value].includes(bookingFormId))
        criteria.takeForm(bookingFormId)
      else return
      searchAgain()
    },
  )

  // The parent component may pass another reservation.
  watch(
    () => given.reservation,
    () => {
      criteria.begin()
      searchAgain()
    },
  )

  const rows = computed(() =>
    (results.value?.rows ?? [])
      .slice(0, context.value.shown)
      .filter(
        ({ locationid }) =>
          !given.excludedLocations?.includes(locationid) && !hiddenIds.has(locationid),
      ),
  )
  const takenIds = computed(() => {
    const { holds = [], verdicts } = context.value
    const refused = Array.from(verdicts).flatMap(([id, isAllowed]) => (isAllowed ? [] : id))
    return new Set([...holds.map(({ locationid }) => locationid), ...refused])
  })
  const available = computed(() =>
    rows.value.filter(({ locationid }) => !takenIds.value.has(locationid)),
  )

  /** The reservation with the chosen places, set while the administrators' rules run. */
  const chosen = shallowRef<ReservationOccurrence>()
  const isChoosing = ref(false)

  /** Chooses these places for the reservation; the list may be empty. */
  async function choose(locations: readonly number[]) {
    // Places on screen can still be chosen while further pages load.
    const isSearching = snapshot.value.matches('loading') && context.value.step === 'search'
    if (isChoosing.value || isSearching) return
    isChoosing.value = true
    if (!(await isStillFree(locations))) {
      isChoosing.value = false
      return
    }
    chosen.value = criteria.reservationAt(locations)
  }

  /** Asks the server only if the search has no up-to-date availability. */
  async function isStillFree(locations: readonly number[]) {
    const isChecking = snapshot.value.matches({ sifting: 'checking' })
    if ((context.value.holds && !isChecking) || !locations.length) return true
    const { t } = useIntlStore()
    const operations = useOperationHandlerStore()
    operations.startOperation('check-place')
    try {
      const holds = await readHoldsAt(locations)
      operations.successOperation('check-place')
      if (holds.length) useToastStore().addMessage(t('mobile.book.place-taken'))
      return !holds.length
    } catch (errorObj) {
      operations.failOperation({
        title: t('mobile.book.check-location-availability-fail'),
        errorObj,
        buttons: [
          { typeStyle: 'secondary', buttonText: t('common.cancel') },
          { buttonText: t('common.retry'), action: () => void choose(locations) },
        ],
      })
      return false
    }
  }

  function letGo() {
    chosen.value = undefined
    isChoosing.value = false
  }

  /** Opens the reservation form, once the rules have passed. */
  async function handOver() {
    const { value: reservation } = chosen
    if (!reservation || !results.value) return
    const lastSearchInfo = searchOf(results.value, reservation.locations, takenIds.value)
    const data = { reservation, formId: lastSearchInfo.formid, lastSearchInfo }
    try {
      await go({ name: 'authenticated.reservation-form' }, { replace: true, data })
    } catch (error) {
      console.error(error)
    } finally {
      letGo()
    }
  }

  return proxyRefs({
    ...criteria,
    ...useFilterSummary(criteria, results),
    results,
    available,
    unavailable: computed(() =>
      rows.value.filter(({ locationid }) => takenIds.value.has(locationid)),
    ),
    isResting,
    isLoading: computed(() => {
      const isSifted = context.value.shown >= (results.value?.rows.length ?? 0)
      return snapshot.value.matches('loading') || (snapshot.value.matches('sifting') && !isSifted)
    }),
    /** The failed step, until the user retries or cancels. */
    failedStep: computed(() => (snapshot.value.matches('failed') ? context.value.step : undefined)),
    failure: computed(() => context.value.failure),
    hasMore: computed(() => !!results.value && results.value.rows.length < results.value.total),
    loadMore: () => search.send({ type: 'MORE' }),
    retry: () => search.send({ type: 'RETRY' }),
    goOnWithout: () => search.send({ type: 'CANCEL' }),
    readHolds: readHoldsAt,
    chosen,
    choose,
    handOver,
    letGo,
  })
}

function idsOf(results?: SearchResults) {
  return results?.rows.map(({ locationid }) => locationid) ?? []
}

/** What the reservation form has to know of the search in which its places were found. */
function searchOf(
  { request, rows }: SearchResults,
  locations: readonly number[],
  taken: ReadonlySet<number>,
): LastSearchInfo {
  const { searchid, formid, currentuserfilters, ignoredcalculatedfilters } = request
  const { sortdirection, sortorder } = request
  return {
    searchid,
    formid,
    currentuserfilters,
    ignoredcalculatedfilters,
    sortdirection,
    sortorder,
    locations: rows
      .filter(({ locationid }) => locations.includes(locationid))
      .map((row) => ({ ...row, available: !taken.has(row.locationid) })),
  }
}
