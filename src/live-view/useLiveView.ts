import { useMachine } from '@xstate/vue'
import { addMinutes } from 'date-fns'
import { computed, proxyRefs, ref, watch } from 'vue'
import { fromPromise } from 'xstate'
import { planOfBuilding } from '@/colleagues/on-plan/floors'
import { useFloor } from '@/colleagues/on-plan/useFloor'
import { useFloorChoice } from '@/colleagues/on-plan/useFloorChoice'
import { staysOf } from '@/colleagues/on-plan/whereabouts'
import { MIN_DATE } from '@/core/codes'
import { isLocationHidden } from '@/core/places/locationFields'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import type { LocationRecord } from '@/core/records/places/location'
import { loadFloor } from '@/maps/loadFloor'
import type { Site } from '@/maps/world/sites'
import { useUserStore } from '@/people/userStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useGuiStore } from '@/ui/guiStore'
import { liveViewMachine, type Choice } from './liveViewMachine'
import { ownPlaces, placeOfNow } from './ownPlaces'
import { useFavouriteColleagues } from '@/colleagues/useFavouriteColleagues'
import { useOccupancy } from './useOccupancy'
import { useOwnDay } from './useOwnDay'

/** The interval of the automatic refresh, in milliseconds. */
const REFRESH_AFTER = 60_000

interface Highlight {
  locationid: number
  floorplanId?: number | null
  /** The colleague who was searched for. */
  colleague?: FoundColleague
  /** It was pressed on the plan, where it can be seen already. */
  isInView?: boolean
}

export type LiveView = ReturnType<typeof useLiveView>

/** The live view's state, refreshed for as long as the calling component is mounted. */
export function useLiveView() {
  const places = useLocationInfoStore()
  const clock = useServerClockStore()
  const user = useUserStore()
  const settings = useSettingsStore()
  const { profile, KEYS } = useUserProfileStore()

  const { snapshot, send } = useMachine(
    liveViewMachine.provide({
      actors: {
        prepare: fromPromise(prepare),
        loadFloor: fromPromise(({ input }) => loadFloor(input)),
      },
    }),
  )
  const choice = computed(() => snapshot.value.context)
  const floorplanId = computed(() => choice.value.floorplanId)
  const isPrepared = computed(() => snapshot.value.matches('shown'))

  const ownDay = useOwnDay()
  const favourites = useFavouriteColleagues()
  const occupancy = useOccupancy(() => (isPrepared.value ? (floorplanId.value ?? 0) : undefined))
  const reads = [ownDay, favourites, occupancy]

  /**
   * Chooses the first plan: that of the user's place for now, else of the building in today's work
   * status, else of their preferred building.
   */
  async function prepare(): Promise<Choice> {
    const today = clock.today_r_24h
    const [groups, [status]] = await Promise.all([
      places.getLocationsGroupsList(),
      useUserstatusStore().getUserStatus(today, today),
      ownDay.reload(),
    ])
    const locationId = placeOfNow(ownDay.inPerson.value, clock.utcnow, user.targetUserId)
    const location = locationId ? await places.loadById(locationId).catch(() => null) : null
    const building = status?.buildingid || settings.preferredBuildingLocationId
    return {
      floorplanId:
        location?.floorplanid || (building && planOfBuilding(groups, building)) || undefined,
      // On a phone, the card of one's own place would hide what lies around it.
      locationId: useGuiStore().isMobile ? undefined : locationId,
    }
  }

  // Refreshing.

  let lastTry = Date.now()
  /** Reloads each part that isn't already loading. */
  function refresh() {
    lastTry = Date.now()
    for (const read of reads) if (!read.isReading.value) void read.reload()
  }
  void favourites.reload()
  // Not a timer of its own: the clock also ticks when a phone or laptop wakes up.
  watch(
    () => clock.utcnow,
    () => {
      if (isPrepared.value && !document.hidden && Date.now() - lastTry >= REFRESH_AFTER) refresh()
    },
  )

  /** A manual refresh is running. */
  const isAsked = ref(false)
  const isReading = computed(() => reads.some(({ isReading }) => isReading.value))
  watch(isReading, (isStill) => (isAsked.value &&= isStill))
  function refreshByHand() {
    // A manual refresh reports a failure again, even after Ignore.
    isIgnored.value = false
    refresh()
    isAsked.value = true
  }
  /** Everything on screen is at least as new as this. */
  const lastRefreshDate = computed(() => {
    const times = reads.flatMap(({ readAt }) => readAt.value ?? [])
    return times.length ? new Date(Math.min(...times)) : null
  })

  // What is on screen.

  const groups = computed(() => places.groups)

  function maySee(id: number) {
    const place = places.getCachedLocation(id)
    if (!place || isLocationHidden(place)) return false
    const { groupids } = useAuthkitStore()
    return !place.groups?.length || place.groups.some((group) => groupids.includes(group))
  }

  const isWorld = computed(() => snapshot.value.matches({ shown: 'world' }))
  const placesOnWorld = computed(() => groups.value.filter(({ floorplanid }) => floorplanid))
  watch(isWorld, () => {
    // The list of groups may lack coordinates, so load the full records.
    if (isWorld.value)
      void Promise.allSettled(placesOnWorld.value.map(({ id }) => places.loadById(id)))
  })
  const sites = computed((): Site[] => {
    if (!isWorld.value) return []
    const known = placesOnWorld.value.map((group) => places.getCachedLocation(group.id) ?? group)
    const { taken } = occupancy
    const full = taken.value && new Set(taken.value.map(({ locationid }) => locationid))
    return explorer.sites(known, (site) => full && site.places.some((id) => !full.has(id)))
  })

  // Who is where.

  const explorer = useFloorChoice({
    rows: () => favourites.rows.value ?? [],
    found: () => choice.value.colleague,
    enter,
    showWorld: () => show({}),
  })
  const { colleagues } = explorer
  const people = computed((): FoundColleague[] => {
    const userid = user.targetUserId
    if (!userid || !ownDay.inPerson.value.length) return colleagues.value
    const reservations = ownDay.inPerson.value.map((reservation) => ({
      reservationid: reservation.id,
      occurrencedate: reservation.utcoccurrencedate ?? new Date(MIN_DATE),
      startdate: reservation.startdate,
      enddate: reservation.enddate,
      subject: reservation.subject,
      locations: ownPlaces(reservation, userid),
    }))
    const others = colleagues.value.filter((row) => row.userid !== userid)
    return [{ userid, collabgroupids: [], reservations }, ...others]
  })
  const { visited, ...floor } = useFloor({
    choice: () => choice.value,
    isShown: maySee,
    people: () => people.value,
    colleagues: () => colleagues.value,
  })

  // User actions.

  function show(wanted: Choice) {
    explorer.overtake()
    send({ type: 'SHOW', ...wanted })
  }

  function enter({ floorplanid }: LocationRecord) {
    show({ floorplanId: floorplanid || undefined })
  }

  async function highlight({ locationid, floorplanId, colleague, isInView }: Highlight) {
    const plan = await explorer.seek(locationid, floorplanId)
    if (!plan) return
    const isSomebodys =
      !isInView &&
      (visited.value.includes(locationid) ||
        (colleague && staysOf([colleague]).some((stay) => stay.locationid === locationid)))
    show({
      ...plan,
      locationId: locationid,
      zoomTo: isSomebodys ? locationid : undefined,
      colleague,
    })
  }

  const range = ref(
    profile.getValue<{ range?: number }>(KEYS.mobileLiveViewDisplaySettings)?.range ?? 30,
  )
  function updateRange(minutes: number) {
    range.value = minutes
    const settings = profile.getValue<object>(KEYS.mobileLiveViewDisplaySettings)
    profile
      .setKey(KEYS.mobileLiveViewDisplaySettings, { ...settings, range: minutes })
      .catch(console.error)
  }

  // What went wrong.

  const isIgnored = ref(false)
  const hasFailed = computed(() => reads.some(({ hasFailed }) => hasFailed.value))
  watch(hasFailed, () => (isIgnored.value = false))
  const problem = computed(() => {
    if (snapshot.value.matches('preparationFailed')) return 'preload'
    if (snapshot.value.matches({ shown: 'floorFailed' })) return 'data'
    // Hidden during a manual refresh, which may still succeed.
    return hasFailed.value && isPrepared.value && !isIgnored.value && !isAsked.value
      ? 'refresh'
      : undefined
  })

  function retry() {
    if (problem.value === 'refresh') return refreshByHand()
    send({ type: 'RETRY' })
    for (const read of reads) if (read.hasFailed.value) void read.reload()
  }

  return proxyRefs({
    ...floor,
    isPrepared,
    isWorld,
    locationId: computed(() => choice.value.locationId),
    zoomTo: computed(() => choice.value.zoomTo),
    /** Where the person is to be now. */
    ownPlace: computed(() => placeOfNow(ownDay.inPerson.value, clock.utcnow, user.targetUserId)),
    /** The floor has loaded, but has no picture. */
    hasNoPlan: computed(() => snapshot.value.matches({ shown: 'floor' }) && !floor.plan.value),
    sites,
    taken: occupancy.taken,
    people,
    colleagues,
    favourites: favourites.chosen,
    chooseFavourites: favourites.choose,
    /** Undefined until the day has loaded. */
    reservations: computed(() => (ownDay.readAt.value ? ownDay.active.value : undefined)),
    /** There is a new reservation that the user hasn't seen. */
    hasNews: ownDay.hasNews,
    forgetNews: () => (ownDay.hasNews.value = false),
    date: computed(() => clock.utcminute),
    endDate: computed(() => addMinutes(clock.utcminute, range.value)),
    range,
    updateRange,
    lastRefreshDate,
    isAsked,
    refresh: refreshByHand,
    problem,
    hasFailed,
    retry,
    ignore: () => (isIgnored.value = true),
    show,
    enter,
    highlight,
    leaveFloor: () => explorer.leaveFloor(floor.parent.value),
    closeDetails: () => send({ type: 'CLOSE_DETAILS_OVERLAY' }),
  })
}
