import { useMachine } from '@xstate/vue'
import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { fromPromise } from 'xstate'
import type { ColleagueAtPlace } from '@/colleagues/useLocating'
import { useFloor } from '@/colleagues/on-plan/useFloor'
import { useFloorChoice } from '@/colleagues/on-plan/useFloorChoice'
import { tellNotFound } from '@/colleagues/find/tellNotFound'
import { staysOf } from '@/colleagues/on-plan/whereabouts'
import { addDays, startOfDay } from '@/core/dates/calendar'
import type { Instant } from '@/core/dates/clocks'
import { findColleagues } from '@/core/endpoints/people'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import type { LocationRecord } from '@/core/records/places/location'
import { useFreshRead } from '@/ui/loading/useFreshRead'
import { loadFloor } from '@/maps/loadFloor'
import type { Site } from '@/maps/world/sites'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { VIEW_TYPE } from '@/profile/userPreferences'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useGuiStore } from '@/ui/guiStore'
import type { CardPlace } from '../results/cardPlace'
import type { Booking } from '../useBooking'
import { chooseSpot, type Spot } from './chooseSpot'
import { fitsSearch } from './fitsSearch'
import { mapMachine } from './mapMachine'
import { useFreePlaces } from './useFreePlaces'

/** The administrators' layer that shows where one colleague sits. */
export const FIND_A_COLLEAGUE = 'find-a-colleague'

export type BookMap = ReturnType<typeof useBookMap>

/** The results of a search on plans and on the map of buildings. */
export function useBookMap(booking: Booking) {
  const places = useLocationInfoStore()
  const gui = useGuiStore()
  const clock = useServerClockStore()
  const { profile, KEYS, updateMapPreference } = useUserProfileStore()

  const { snapshot, send } = useMachine(
    mapMachine.provide({
      actors: {
        choose: fromPromise(({ input }) => choose(input)),
        loadFloor: fromPromise(({ input }) => loadFloor(input)),
      },
    }),
  )
  const context = computed(() => snapshot.value.context)
  const isOpen = computed(() => !snapshot.value.matches('none'))
  /** Stays true while new results are processed, or the world map would remount for each. */
  const isWorld = computed(() => isOpen.value && context.value.isWorldWanted)

  const planOf = (id: number) => places.getCachedLocation(id)?.floorplanid

  async function choose(now: Spot) {
    const groups = await places.getLocationsGroupsList()
    const records = await Promise.allSettled(
      booking.available.map(({ locationid }) => places.loadById(locationid)),
    )
    const scope = groups.find(({ id }) => id === booking.wishes.scope)
    return chooseSpot(now, {
      available: records.flatMap((record) =>
        record.status === 'fulfilled' && record.value ? record.value : [],
      ),
      unavailable: new Set(booking.unavailable.map(({ locationid }) => locationid)),
      scopePlan: (scope?.directfloorplan && scope.floorplanid) || undefined,
      planOf,
      // When nothing is free, phones show the empty state instead of a plan, since they have no
      // list beside the map.
      fullPlan: gui.isMobile
        ? undefined
        : (now.floorplanId ??
          booking.unavailable.map((place) => planOf(place.locationid)).find(Boolean)),
    })
  }

  // Open or closed, as the person left it last.

  function open(spot: Spot = {}) {
    send({ type: 'OPEN', ...spot })
    updateMapPreference(VIEW_TYPE.MAP_VIEW).catch(console.error)
  }

  function close() {
    send({ type: 'CLOSE' })
    updateMapPreference(VIEW_TYPE.LIST_VIEW).catch(console.error)
  }

  /**
   * The user has switched between list and map. That removes the pressed button, so the button that
   * switches back takes focus.
   */
  const isSwitched = ref(false)

  const isPreferred = gui.isMobile
    ? profile.getValue(KEYS.mobileShowMapViewWhereFloorplan) === true
    : profile.getValue(KEYS.wideShowMapViewWhereFloorplan) !== false
  if (isPreferred) send({ type: 'OPEN' })

  watch(
    [isOpen, () => booking.isResting && booking.results],
    ([isOpen, results]) => {
      if (isOpen && results) send({ type: 'RESULTS_CHANGED' })
    },
    { immediate: true },
  )

  // Who is where.

  /** The colleague last located on the map, who needn't be among those to sit near. */
  const visited = shallowRef<FoundColleague>()
  const date = computed((): Instant => booking.reservation.utcstartdate ?? clock.utcminute)
  const near = useFreshRead(async () => {
    const { users: userids, groups: collabgroupids } = booking.wishes.near
    if (!userids.length && !collabgroupids.length) return []
    const from = startOfDay(date.value)
    return findColleagues({ from, to: addDays(from, 1), userids, collabgroupids })
  })
  watch(
    () => [
      Number(startOfDay(date.value)),
      ...booking.wishes.near.users,
      'groups',
      ...booking.wishes.near.groups,
    ],
    (now, before) => {
      if (now.join() !== before?.join()) void near.reload()
    },
    { immediate: true },
  )
  watch(isOpen, (isOpen) => {
    if (isOpen && near.hasFailed.value) void near.reload()
  })
  /** The booking and day for which a toast has named the colleagues who aren't there. */
  let told: unknown[] = []
  watch(near.answer, (found = []) => {
    const now = [booking.reservation, Number(startOfDay(date.value))]
    // The panel that adds colleagues names those whom it adds.
    if (now.some((part, index) => part !== told[index])) void tellNotFound(found)
    told = now
  })
  const explorer = useFloorChoice({
    rows: () => near.answer.value ?? [],
    found: () => visited.value,
    enter,
    showWorld,
  })
  const { colleagues } = explorer

  /** The data for the find-a-colleague layer: the place to mark. */
  const layerData = shallowRef<{ [FIND_A_COLLEAGUE]?: number[] }>({})

  function markColleague(locationid: number) {
    layerData.value = { [FIND_A_COLLEAGUE]: [locationid] }
    void highlight({ locationid }, true)
  }

  // What is on screen.

  const groups = computed(() => places.groups)
  const floor = useFloor({
    choice: () => context.value,
    isShown,
    people: () => colleagues.value,
    colleagues: () => colleagues.value,
  })
  const { plan, floors, parent } = floor

  const found = computed(
    () =>
      new Set([
        ...(booking.results?.rows ?? []).map(({ locationid }) => locationid),
        // Colleagues' places show even if they don't match the search, such as a meeting room.
        ...staysOf(colleagues.value).map(({ locationid }) => locationid),
        ...(layerData.value[FIND_A_COLLEAGUE] ?? []),
      ]),
  )
  const fits = computed(() =>
    fitsSearch(booking.filterFields, booking.chosenFilters, useAuthkitStore().groupids),
  )
  function isShown(id: number) {
    const place = places.getCachedLocation(id)
    return found.value.has(id) || (!!place && fits.value(place))
  }

  const free = useFreePlaces(booking, () => {
    const { value } = plan
    if (!value || !isOpen.value) return undefined
    const isGroup = new Set(groups.value.map(({ id }) => id))
    const ids = [...value.locationCoords.keys()]
    const around = [...ids.filter((id) => isGroup.has(id)), ...floors.value.map(({ id }) => id)]
    return {
      floorplanId: value.floorplanId,
      places: ids.filter((id) => !isGroup.has(id)),
      groups: [...new Set(around)],
    }
  })

  const sites = computed((): Site[] => {
    if (!isWorld.value) return []
    const rows = [...booking.available, ...booking.unavailable]
    const known = rows.flatMap(({ locationid }) => places.getCachedLocation(locationid) ?? [])
    const available = new Set(booking.available.map(({ locationid }) => locationid))
    return explorer.sites(known, (site) =>
      booking.isLoading ? undefined : site.places.some((id) => available.has(id)),
    )
  })

  // User actions.

  /** Limits the search to a floor or building with a plan of its own, and shows that. */
  function enter({ id, floorplanid }: LocationRecord, spot: Spot = {}) {
    explorer.overtake()
    send({ type: 'SHOW', floorplanId: floorplanid || undefined, ...spot })
    booking.searchIn(id)
  }

  function showWorld(locationId?: number) {
    explorer.overtake()
    send({ type: 'SHOW_WORLD', locationId })
    booking.searchIn(null)
  }

  const ownerOf = (floorplanId?: number | null) =>
    groups.value.find((group) => group.directfloorplan && group.floorplanid === floorplanId)

  function openSite({ id, floorplanId, places: [placeId] }: Site) {
    const owner = floorplanId && ownerOf(floorplanId)
    if (owner) enter(owner)
    else if (floorplanId) send({ type: 'SHOW', floorplanId })
    else void highlight({ locationid: placeId ?? id })
  }

  /** How often somebody has asked for a place, also for the same one again. */
  const looks = ref(0)

  /** Brings a place into view. */
  async function highlight(
    { locationid, colleague }: { locationid: number } & Partial<ColleagueAtPlace>,
    isColleague = !!colleague,
  ) {
    const plan = await explorer.seek(locationid)
    if (!plan) return
    looks.value++
    const spot: Spot = { ...plan, locationId: locationid, isColleague }
    if (colleague) visited.value = colleague
    const owner = colleague && ownerOf(spot.floorplanId)
    if (!isOpen.value) open(spot)
    else if (owner && owner.id !== booking.wishes.scope) enter(owner, spot)
    else if (spot.floorplanId) send({ type: 'SHOW', ...spot })
    else showWorld(locationid)
  }

  /**
   * The current place. Phones always show a card, so they default to the first available place on
   * the plan.
   */
  const locationId = computed(() => {
    if (context.value.locationId || !gui.isMobile || !plan.value) return context.value.locationId
    return booking.available.find(({ locationid }) => plan.value?.locationCoords.has(locationid))
      ?.locationid
  })

  const groupOf = (id?: number) => groups.value.find((group) => group.id === id)

  /** `locationId`, unless it is a group such as a zone, which can't be booked. */
  const bookableId = computed(() => (groupOf(locationId.value) ? undefined : locationId.value))

  /** Whether this is a zone without colleagues in it, so that there is nothing to show. */
  function isEmptyZone(id: number) {
    const group = groupOf(id)
    const isAnybodyThere = floor.markers.value.some(({ locationid }) => locationid === id)
    return !!group && !group.directfloorplan && !isAnybodyThere
  }

  /** The card data of a place, which needn't be among the search results. */
  function placeOf(locationid: number): CardPlace {
    const isIt = (place: { locationid: number }) => place.locationid === locationid
    const row = booking.available.find(isIt)
    if (row) return { ...row, isUnavailable: false }
    return {
      ...(booking.unavailable.find(isIt) ?? { locationid }),
      isUnavailable: !!free.taken.value?.some(isIt),
    }
  }

  return proxyRefs({
    ...floor,
    isOpen,
    /** On wider screens the list stays beside it. */
    isBeside: computed(() => isOpen.value && !gui.isMobile),
    open() {
      isSwitched.value = true
      open()
    },
    close() {
      isSwitched.value = true
      close()
    },
    isSwitched,
    isWorld,
    isWithoutPlan: computed(
      () =>
        snapshot.value.matches({ shown: 'withoutPlan' }) ||
        // The floor has loaded, but has no picture.
        (snapshot.value.matches({ shown: 'plan' }) && !plan.value),
    ),
    hasFailed: computed(() => snapshot.value.matches({ shown: 'failed' })),
    retry: () => send({ type: 'RETRY' }),
    locationId,
    bookableId,
    isEmptyZone,
    /** The current place is that of a colleague who was just located. */
    isColleague: computed(() => !!context.value.isColleague),
    placeOf,
    sites,
    taken: free.taken,
    isFull: free.isFull,
    isAvailabilityUnknown: free.hasFailed,
    refresh: free.reload,
    /** The day for which colleagues are shown. */
    date,
    people: colleagues,
    layerData,
    isColleagueMarked: computed(() => FIND_A_COLLEAGUE in layerData.value),
    markColleague,
    unmarkColleague: () => void (layerData.value = {}),
    /** Which of the administrators' layers somebody has switched on or off. */
    layerChoices: new Map<string, boolean>(),
    looks,
    highlight,
    enter,
    openSite,
    /** Goes to the parent plan, or else to the world map. */
    leaveFloor: () => explorer.leaveFloor(parent.value),
  })
}
