import { computed, reactive, ref, shallowRef, toRaw } from 'vue'
import { ATTENDEE_LOCATION, ATTENDEE_TYPE } from '@/core/codes'
import type { WallClock } from '@/core/dates/clocks'
import { zonedWallClockToUtc } from '@/core/dates/dates'
import { FORM_FIELD_CODES, SEARCH_FILTER_KEYS } from '@/core/formCodes'
import type { BookingFormDefinition } from '@/core/records/bookingForm'
import { Attendee } from '@/core/records/people/attendee'
import { isSame } from '@/core/records/recordCopy'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { ianaZone } from '@/profile/ianaZone'
import { useSettingsStore } from '@/organisation/settingsStore'
import type { StoredFilter } from '@/profile/storedFilter'
import { filterKey, useUserProfileStore } from '@/profile/userProfileStore'
import type { BookingStart } from '@/reservations/bookingStart'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { formForPlaces } from '@/reservation-form/formForPlaces'
import { useIntlStore } from '@/session/intlStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import {
  filterValuesFromFields,
  formIdForResourceTypes,
  isBadFilter,
  isFilled,
  mergeFilterValues,
  sortLocationFilters,
  zonesOfPlaces,
} from './searchReply'

/** A change of times, attendees or seats; omitted fields stay unchanged. */
export interface CriteriaChange {
  start?: WallClock
  end?: WallClock
  /** The server's zone code. */
  timezone?: string
  attendees?: readonly Attendee[]
  seatingCapacity?: number
  /** The seats follow the number of people. */
  autoSeatingCapacity?: boolean
}

/** The initial criteria of a search. */
export interface SearchStart extends Pick<
  BookingStart,
  'bookingFormId' | 'locations' | 'scope' | 'buildings' | 'near' | 'neargroups'
> {
  /** The search works on a copy of it. */
  reservation: ReservationOccurrence
  /** For a new reservation, the time zone and in-person attendance may follow the place. */
  isNew: boolean
}

/** The last seats that followed the attendees: another search for the same people goes on with them. */
let lastSeatsForAll = { people: '', seats: undefined as unknown }

/**
 * The search criteria: the reservation that needs a place, and the filters for that place.
 *
 * @param startNow returns the initial criteria; called whenever the search restarts
 * @param search called after any change that invalidates the results
 */
export function useCriteria(startNow: () => SearchStart, search: () => void) {
  const settings = useSettingsStore()
  const profile = useUserProfileStore()
  const places = useLocationInfoStore()
  const locationFilters = useLocationFiltersStore()

  let start = startNow()
  const reservation = shallowRef(copyReservation(toRaw(start.reservation)))
  const hasOwnZone = ref(false)
  const autoSeatingCapacity = ref(true)
  /** The seats that follow the attendees. Not stored, since the next search may be for others. */
  const seatsForAll = ref<unknown>()
  /** Resource type ids; undefined until the form for `start.locations` is known. */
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
  /** The filters that the user has chosen. Only these narrow a search. */
  const chosenFilters = computed((): StoredFilter => ({
    ...mergeFilterValues({}, profile.profileCfk(formId.value)),
    ...(seatsForAll.value === undefined ? {} : { seatingCapacity: seatsForAll.value }),
    resourcetypefilter: [...(types.value ?? [])],
  }))
  /** The chosen filters on top of the fields' default values. */
  const filters = computed((): StoredFilter => ({
    ...filterValuesFromFields(filterFields.value),
    ...chosenFilters.value,
  }))
  const capacityRange = computed(
    () =>
      filterFields.value.find(({ code }) => code === SEARCH_FILTER_KEYS.SEATING_CAPACITY)?.range,
  )
  const seatingCapacity = computed(
    () => Number(filters.value.seatingCapacity) || capacityRange.value?.min || 0,
  )

  /** The time zones of the places in the location filter; empty until the hierarchy has loaded. */
  const placeZones = computed(() =>
    zonesOfPlaces(filters.value.locationfilter, locationFilters.cachedLocationHierarchy),
  )

  /** Everybody who takes part; nobody where the form hides them. */
  const attendees = computed(() => {
    if (form.value?.hideAttendees) return []
    const { REQUIRED, HOST, OPTIONAL } = ATTENDEE_TYPE
    return [REQUIRED, HOST, OPTIONAL].flatMap((type) =>
      reservation.value.attendees.filter(({ attendeetype }) => attendeetype === type),
    )
  })
  const isAttendeesFieldVisible = computed(() => !!form.value && showsAttendees(form.value))

  function begin(next = startNow()) {
    start = next
    const { scope, buildings, near, neargroups, bookingFormId } = start
    reservation.value = copyReservation(toRaw(start.reservation))
    hasOwnZone.value = false
    autoSeatingCapacity.value = true
    Object.assign(wishes, {
      sortorder: 0,
      sortdirection: 0,
      ignored: [],
      scope,
      buildings: [...buildings],
      near: { users: [...near], groups: [...neargroups] },
    })
    // A place that gets company or a replacement may belong to another form: see `completeForm`.
    takeForm(start.isNew || !start.locations.length ? bookingFormId : null)
  }

  /** Identifies the attendees and the form that they are searched for with. */
  const people = () =>
    [
      wantedFormId.value,
      ...reservation.value.attendees.map(({ userid }) => userid).toSorted(),
    ].join()

  function keepSeatsForAll() {
    lastSeatsForAll = { people: people(), seats: seatsForAll.value }
  }

  function takeForm(id: number | null) {
    // A negative id means no form.
    wantedFormId.value = Math.max(id ?? 0, 0)
    seatsForAll.value = lastSeatsForAll.people === people() ? lastSeatsForAll.seats : undefined
    const form = settings.forms.find(({ id }) => id === wantedFormId.value)
    const hasPlaces = start.locations.length > 0
    types.value = form?.resourcetypes ?? (hasPlaces ? undefined : [])
    if (!form) return
    const stored = profile.profileCfk(form.id)
    if (isBadFilter(stored, form.resourcetypes, places.getCachedLocation))
      store(form.id, { ...stored, resourcetypefilter: form.resourcetypes, locationfilter: [] })
  }

  /** Whether the reservation form at these places will show the attendees. */
  function willShowAttendees(locations: readonly number[]) {
    const records = locations.flatMap((id) => places.getCachedLocation(id) ?? [])
    const { formsByResourceType } = settings
    const forms = { formsByResourceType, activeForm: form.value, name: '' }
    const next = formForPlaces(records, forms) ?? form.value
    // Without a place, all standard fields are shown.
    return !locations.length || !next || showsAttendees(next)
  }

  /** A copy of the reservation at these places. */
  function reservationAt(locations: readonly number[]) {
    const copy = copyReservation(toRaw(reservation.value))
    copy.locations = [...locations]
    // Don't invite people whom the form neither shows nor removes.
    if (start.isNew && !willShowAttendees(locations))
      copy.attendees = copy.attendees.filter(({ isHost }) => isHost)
    // A desk booking means attending in person, whatever the day's work status is.
    if (start.isNew && locations.length && form.value?.hideAttendees)
      copy.attendees = copy.attendees.map(
        (attendee) =>
          new Attendee({ ...toRaw(attendee), physicallocation: ATTENDEE_LOCATION.PHYSICAL }),
      )
    return copy
  }

  /** Finds the form for `start.locations`, if the search has none. To be awaited before a search. */
  async function completeForm() {
    if (types.value) return
    const records = await Promise.all(start.locations.map(places.loadById))
    // The user may have chosen a form meanwhile.
    if (types.value) return
    const own = [...new Set(records.flatMap((place) => place?.resourcetypes ?? []))]
    const forms = own.flatMap((type) => settings.formsByResourceType[type] ?? [])
    const form = forms.find(({ id }) => id === start.bookingFormId) ?? forms[0]
    takeForm(form?.id ?? null)
    types.value ??= own
    // Around a place that the user's stored filter leaves out, nothing would be found.
    const { locationfilter = [] } = chosenFilters.value
    const around = records.flatMap((place) => (place ? [place.id, ...(place.pids ?? [])] : []))
    const isAround = locationfilter.map(Number).some((id) => around.includes(id))
    if (locationfilter.length && !isAround) wishes.scope = null
  }

  /** Applies immediately. The save isn't awaited: every search request includes the filters. */
  function store(id: number, filter: StoredFilter) {
    profile.profile.setKey(filterKey(id), filter).catch(console.error)
  }

  function setTimes(wanted: CriteriaChange) {
    const { value } = reservation
    const start = wanted.start ?? value.startdate
    const end = wanted.end ?? value.enddate
    const code = wanted.timezone ?? value.timezone
    if (isSame([start, end, code], [value.startdate, value.enddate, value.timezone])) return false
    const zone = ianaZone(code)
    value.startdate = start
    value.enddate = end
    value.timezone = code
    value.utcstartdate = zonedWallClockToUtc(start, zone)
    value.utcenddate = zonedWallClockToUtc(end, zone)
    return true
  }

  function setAttendees(attendees: readonly Attendee[]) {
    if (isSame(inOrder(attendees), inOrder(reservation.value.attendees))) return false
    reservation.value.attendees = [...attendees]
    keepSeatsForAll()
    return true
  }

  function change(wanted: CriteriaChange) {
    const hasOtherTimes = setTimes(wanted)
    hasOwnZone.value ||= hasOtherTimes
    const hasOtherPeople = !!wanted.attendees && setAttendees(wanted.attendees)
    autoSeatingCapacity.value = wanted.autoSeatingCapacity ?? autoSeatingCapacity.value
    const { seatingCapacity } = wanted
    if (seatingCapacity !== undefined && seatingCapacity !== chosenFilters.value.seatingCapacity)
      setFilters({ ...chosenFilters.value, seatingCapacity })
    else if (hasOtherTimes || hasOtherPeople) search()
  }

  /** Sets the user's filters; given another form's id, also switches to that form. */
  function setFilters(filter: StoredFilter, id = formId.value) {
    const isOwn = (name: string) =>
      isFilled(filter[name]) && !isSame(filter[name], chosenFilters.value[name])
    // Ignore the server's calculated filters for fields that the user has just set.
    wishes.ignored = [...new Set([...wishes.ignored, ...Object.keys(filter).filter(isOwn)])]
    wantedFormId.value = id
    types.value = (filter.resourcetypefilter ?? []).map(Number)
    const { seatingCapacity, ...others } = filter
    // Seats chosen by hand turn `autoSeatingCapacity` off.
    const isForAll =
      autoSeatingCapacity.value && seatingCapacity !== profile.profileCfk(id).seatingCapacity
    seatsForAll.value = isForAll ? seatingCapacity : undefined
    keepSeatsForAll()
    store(id, isForAll ? others : filter)
    search()
  }

  /** Applies the filter panel's values. Its location filter replaces `scope` and `buildings`. */
  function applyFilters(id: number, filter: StoredFilter) {
    const hasOtherSeats = Number(filter.seatingCapacity ?? 0) !== seatingCapacity.value
    if (hasOtherSeats) autoSeatingCapacity.value = false
    Object.assign(wishes, { scope: null, buildings: [] })
    setFilters(filter, id)
  }

  function clearFilters() {
    const { resourcetypefilter } = filters.value
    applyFilters(formId.value, { resourcetypefilter, locationfilter: [] })
  }

  /** Clears one filter by its field name. */
  function clearFilter(name: string) {
    const { [name]: _, ...others } = chosenFilters.value
    setFilters(others)
  }

  /** Turns off filters that the server calculates. */
  function ignore(...names: string[]) {
    wishes.ignored = [...new Set([...wishes.ignored, ...names])]
    if (names.includes('locationfilter')) wishes.buildings = []
    search()
  }

  /** Limits the search to a group of places; null searches everywhere. */
  function searchIn(scope: number | null) {
    if (wishes.scope === scope) return
    wishes.scope = scope
    search()
  }

  function sortBy(order: { orderId: number; directionId: number }) {
    wishes.sortorder = order.orderId
    wishes.sortdirection = order.directionId
    search()
  }

  function setNear({ users, groups }: { users: readonly number[]; groups: readonly number[] }) {
    wishes.near = { users: [...users], groups: [...groups] }
    search()
  }

  /**
   * Moves a new reservation to the time zone of the filtered places, keeping its wall-clock times.
   * If the user has changed the times or the zone, it only shows a toast.
   */
  function followZone() {
    const [timezone, ...others] = placeZones.value
    if (!start.isNew || !timezone || others.length) return false
    if (timezone === reservation.value.timezone) return false
    const { t } = useIntlStore()
    if (hasOwnZone.value) {
      useToastStore().addMessage(t('mobile.reservation.timezone-mismatch'))
      return false
    }
    setTimes({ timezone })
    const zone = settings.allTimezones.find(({ code }) => code === timezone)
    const text = t('mobile.reservation.timezone-changed-to-match-results', {
      timezone: zone?.standardcode || ianaZone(timezone),
    })
    useToastStore().addMessage(text)
    return true
  }

  begin(start)

  return {
    reservation,
    form,
    formId,
    wantedFormId,
    filterFields,
    chosenFilters,
    filters,
    wishes,
    capacityRange,
    seatingCapacity,
    autoSeatingCapacity,
    attendees,
    reservationAt,
    isAttendeesFieldVisible,
    placeZones,
    begin,
    takeForm,
    completeForm,
    change,
    applyFilters,
    clearFilters,
    clearFilter,
    ignore,
    searchIn,
    sortBy,
    setNear,
    followZone,
  }
}

function showsAttendees({ fields }: Pick<BookingFormDefinition, 'fields'>) {
  return fields.some(({ code, visible }) => code === FORM_FIELD_CODES.ATTENDEES && visible)
}

/** Sorts attendees, so that two lists can be compared regardless of order. */
function inOrder(attendees: readonly Attendee[]) {
  const key = ({ userid, user }: Attendee) => String(userid ?? user?.email)
  return attendees
    .map((attendee) => ({ ...attendee.toJSON(), key: key(attendee) }))
    .toSorted((a, b) => (a.key < b.key ? -1 : 1))
}
