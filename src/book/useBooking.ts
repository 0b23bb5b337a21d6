import { computed, onScopeDispose, proxyRefs, reactive, ref, shallowRef, toRaw, watch } from 'vue'
import { createActor, fromPromise } from 'xstate'
import type { WallClock } from '@/core/dates/clocks'
import { convertDateToASPNET, zonedWallClockToUtc } from '@/core/dates/dates'
import { getLocationsAvailability, getLocationsInfo } from '@/core/endpoints/placeSearch'
import { go } from '@/core/navigation'
import { isLocationHidden } from '@/core/places/locationFields'
import { toTrackedReservation, type ReservationOccurrence } from '@/core/records/reservation'
import { isEqual } from '@/core/text/isEqual'
import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { ianaZone } from '@/profile/ianaZone'
import { useSettingsStore } from '@/profile/settingsStore'
import type { StoredFilter } from '@/profile/storedFilter'
import { filterKey, useUserProfileStore } from '@/profile/userProfileStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import { copyReservation } from '@/scripts/copyReservation'
import { judgePlaces } from './judgePlaces'
import { startBooking } from './startBooking'
import { searchMachine } from './searchMachine'
import {
  filterValuesFromFields,
  formIdForResourceTypes,
  isBadFilter,
  mergeFilterValues,
  sortLocationFilters,
  takeReply,
  type SearchResults,
} from './searchReply'
import { searchRequest } from './searchRequests'

/** The reservation that is looking for a place, what the place must be like, and what was found. */
export type Booking = ReturnType<typeof useBooking>

export interface BookingGiven {
  /** An existing reservation that looks for other places; without it, the booking in progress. */
  reservation?: ReservationOccurrence
  /** Places that aren't offered. */
  excludedLocations?: readonly number[]
}

export function useBooking(given: BookingGiven = {}) {
  const settings = useSettingsStore()
  const profile = useUserProfileStore()
  const newReservation = useNewReservationStore()
  const locationInfo = useLocationInfoStore()
  const locationFilters = useLocationFiltersStore()

  if (!given.reservation) startBooking()
  const reservation = shallowRef(draft())
  /** Resource types to search for; unknown until the places are read that the booking begins with. */
  const types = shallowRef<readonly number[]>()
  const wantedFormId = ref(0)
  const wishes = reactive({
    sortorder: 0,
    sortdirection: 0,
    ignored: [] as string[],
    scope: null as number | null,
    buildings: [] as number[],
    near: { users: [] as number[], groups: [] as number[] },
  })

  const formId = computed(() =>
    formIdForResourceTypes(types.value ?? [], settings.forms, wantedFormId.value),
  )
  const form = computed(() => settings.forms.find(({ id }) => id === formId.value))
  const filterFields = computed(() => sortLocationFilters(locationFilters._locationFilters ?? []))
  const filters = computed(() =>
    mergeFilterValues(filterValuesFromFields(filterFields.value), profile.profileCfk(formId.value)),
  )

  function draft() {
    if (given.reservation) return copyReservation(toRaw(given.reservation))
    const data = newReservation.reservationDataFromContext()
    const zone = ianaZone(data.timezone)
    const startdate = data.startdate ?? new Date()
    const enddate = data.enddate ?? startdate
    return toTrackedReservation(
      {
        ...data,
        startdate,
        enddate,
        utcstartdate: zonedWallClockToUtc(startdate, zone),
        utcenddate: zonedWallClockToUtc(enddate, zone),
      },
      settings.fields,
    )
  }

  /** Takes over the booking in progress, as the way into it has written it. */
  function begin() {
    const context = newReservation.bookingFormContext
    reservation.value = draft()
    Object.assign(wishes, {
      sortorder: 0,
      sortdirection: 0,
      ignored: [],
      scope: context.scope,
      buildings: [...(context.buildings ?? [])],
      near: { users: [...(context.near ?? [])], groups: [...(context.neargroups ?? [])] },
    })
    takeForm(context.bookingFormId)
    newReservation.updateBookingFormContext({
      near: [],
      neargroups: [],
      scope: null,
      buildings: [],
      forceNewBookingForm: false,
    })
  }

  function takeForm(id: number | null) {
    wantedFormId.value = Math.max(id ?? 0, 0)
    const form = settings.forms.find(({ id }) => id === wantedFormId.value)
    const hasPlaces = newReservation.bookingFormContext.locations.length > 0
    types.value = form?.resourcetypes ?? (hasPlaces ? undefined : [])
    if (!form) return
    const stored = profile.profileCfk(form.id)
    if (isBadFilter(stored, form.resourcetypes, locationInfo.getCachedLocation))
      store(form.id, { ...stored, resourcetypefilter: form.resourcetypes, locationfilter: [] })
  }

  async function typesOfPlaces() {
    const { locations } = newReservation.bookingFormContext
    const places = await Promise.all(locations.map(locationInfo.loadById))
    return [...new Set(places.flatMap((place) => place?.resourcetypes ?? []))]
  }

  /** Holds at once. Saving may take its time, since every search brings the filters along. */
  function store(formId: number, filter: StoredFilter) {
    profile.profile.setKey(filterKey(formId), filter).catch(console.error)
  }

  async function load(held?: SearchResults) {
    types.value ??= await typesOfPlaces()
    const own = { ...filters.value, resourcetypefilter: [...types.value] }
    const request = searchRequest(
      {
        ...wishes,
        formId: formId.value,
        filters: { ...locationFilters.allFilters, [formId.value]: own },
      },
      reservation.value,
      held,
    )
    return takeReply(request, await getLocationsInfo(request), held)
  }

  /** Who else has the places in that time, with what they need before and after. */
  async function readHolds(ids: number[]) {
    if (!ids.length) return []
    const { startdate, enddate, timezone } = reservation.value
    const [before, after] = await Promise.all([
      getMaxPreparationTime(reservation.value),
      getMaxCleanupTime(reservation.value),
    ])
    const rows = await getLocationsAvailability(
      ids,
      convertDateToASPNET(addMinutes(startdate, -before)),
      convertDateToASPNET(addMinutes(enddate, after)),
      timezone,
    )
    return rows.filter(({ reservationid }) => !isEqual(reservationid, reservation.value.id))
  }

  begin()

  const search = createActor(
    searchMachine.provide({
      actors: {
        load: fromPromise(({ input }) => load(input)),
        readHolds: fromPromise(({ input }) => readHolds(idsOf(input))),
        judge: fromPromise(({ input, signal }) =>
          judgePlaces(idsOf(input.results), reservation.value, input.verdicts, signal),
        ),
      },
    }),
  )
  const snapshot = shallowRef(search.getSnapshot())
  search.subscribe((next) => (snapshot.value = next))
  search.start()
  onScopeDispose(() => search.stop())

  // What the page needs next is read beside the first search.
  locationFilters.getLocationFilters2().catch(console.error)
  locationInfo.getLocationsGroupsList().catch(console.error)

  const context = computed(() => snapshot.value.context)
  const results = computed(() => context.value.results)
  const isResting = computed(() => snapshot.value.matches('resting'))
  const hasFailed = computed(() => snapshot.value.matches('failed'))
  const hasMore = computed(() => !!results.value && results.value.rows.length < results.value.total)

  const rows = computed(() =>
    (results.value?.rows ?? [])
      .slice(0, context.value.shown)
      .filter(({ locationid }) => !given.excludedLocations?.includes(locationid)),
  )
  const takenIds = computed(() => {
    const { holds = [], verdicts } = context.value
    const refused = Array.from(verdicts).flatMap(([id, isAllowed]) => (isAllowed ? [] : [id]))
    return new Set([...holds.map(({ locationid }) => locationid), ...refused])
  })
  const available = computed(() =>
    rows.value.filter(
      ({ locationid }) =>
        !takenIds.value.has(locationid) &&
        !isLocationHidden(locationInfo.getCachedLocation(locationid)),
    ),
  )
  const unavailable = computed(() =>
    rows.value.filter(({ locationid }) => takenIds.value.has(locationid)),
  )

  const searchAgain = () => search.send({ type: 'SEARCH' })

  watch(
    () => newReservation.bookingFormContext.forceNewBookingForm,
    (isNew) => {
      if (!isNew) return
      begin()
      searchAgain()
    },
  )

  /** Being checked by the rules before it goes on to the reservation form. */
  const chosen = shallowRef<ReservationOccurrence>()

  /** Takes the places, or none, for the reservation. */
  function choose(locations: readonly number[]) {
    if (chosen.value) return
    const copy = copyReservation(toRaw(reservation.value))
    copy.locations = [...locations]
    chosen.value = copy
  }

  /** The rules have nothing against it: the reservation form goes on. */
  async function handOver() {
    const reservation = chosen.value
    const request = results.value?.request
    if (!reservation || !request) return
    const { searchid, formid, ignoredcalculatedfilters, sortdirection, sortorder } = request
    try {
      await go(
        { name: 'authenticated.reservation-form' },
        {
          replace: true,
          data: {
            reservation,
            formId: formid,
            lastSearchInfo: {
              searchid,
              formid,
              ignoredcalculatedfilters,
              sortdirection,
              sortorder,
              currentuserfilters: request.currentuserfilters,
              locations: (results.value?.rows ?? []).filter(({ locationid }) =>
                reservation.locations.includes(locationid),
              ),
            },
          },
        },
      )
    } finally {
      chosen.value = undefined
    }
  }

  return proxyRefs({
    reservation,
    form,
    formId,
    wishes,
    filters,
    filterFields,
    results,
    available,
    unavailable,
    isResting,
    hasFailed,
    failure: computed(() => context.value.failure),
    step: computed(() => context.value.step),
    hasMore,
    searchAgain,
    loadMore: () => search.send({ type: 'MORE' }),
    retry: () => search.send({ type: 'RETRY' }),
    goOnWithout: () => search.send({ type: 'CANCEL' }),
    chosen,
    choose,
    handOver,
    refuse: () => (chosen.value = undefined),
  })
}

function idsOf(results?: SearchResults) {
  return results?.rows.map(({ locationid }) => locationid) ?? []
}

/** By the clock, also in the night when that changes. */
function addMinutes(date: WallClock, minutes: number): WallClock {
  return new Date(new Date(date).setMinutes(date.getMinutes() + minutes))
}
