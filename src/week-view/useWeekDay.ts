import { computed, reactive, ref, watch } from 'vue'
import type { ChosenColleagues } from '@/colleagues/chosenColleagues'
import { addDays } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { toServerIsoString } from '@/core/dates/dates'
import { getColleagueLocationsByDay } from '@/core/endpoints/people'
import { loadOpenReservationCards } from '@/core/endpoints/reservations'
import { updateTrackedReservationsArray } from '@/core/records/reservations/mergeReservations'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { hasTargetUserDeclined } from '@/reservations/attendees/attendeeRoles'
import { readOwnDay } from '@/reservations/day/readOwnDay'
import { sortReservations } from '@/reservations/day/sortReservations'
import { useSyncDataStore } from '@/reservations/sync/syncDataStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useFreshRead } from '@/ui/loading/useFreshRead'
import { useDayStatus } from '@/work-status/useDayStatus'
import { activeBuildingOf } from './activeBuilding'

/** The data of one day's column. Each request can fail without affecting the others. */
export function useWeekDay(date: WallClock, colleagues: () => ChosenColleagues) {
  const clock = useServerClockStore()
  const user = useUserStore()
  const day = toServerIsoString(date)
  const { record, isKnown } = useDayStatus(() => date)
  const wasPicked = ref(false)
  const activeBuilding = computed(() =>
    activeBuildingOf(record.value, useSettingsStore().preferredBuildingLocationId, wasPicked.value),
  )

  const own = useFreshRead(async () => {
    const reservations = await readOwnDay(date)
    // The places decide a reservation's section, and which type of place to suggest.
    const ids = new Set(reservations.flatMap(({ locations }) => locations))
    await Promise.allSettled([...ids].map(useLocationInfoStore().loadById))
    return reservations
  })
  /** Existing records keep their identity, so that only changed ones re-render. */
  const list: ReservationOccurrence[] = reactive([])
  watch(own.answer, (fresh) => fresh && updateTrackedReservationsArray(list, fresh))
  const reservations = computed(() =>
    sortReservations(
      list.filter(({ attendees }) => !hasTargetUserDeclined(attendees, user.targetUserId)),
    ),
  )

  const there = useFreshRead(async () => {
    const { users, groups } = colleagues()
    return (await getColleagueLocationsByDay({ date: day, users, groups })).buildings
  })
  watch(() => JSON.stringify(colleagues()), there.reload, { immediate: true })

  const open = useFreshRead(async () => {
    if (!record.value) return []
    const buildingids = activeBuilding.value ? [activeBuilding.value] : []
    // The request is in UTC, where a local day can overlap the previous or the next one.
    const around = toServerIsoString(addDays(date, -1))
    const cards = await loadOpenReservationCards({
      buildingids,
      range: 3,
      date: around,
      timezone: 'UTC',
    })
    const end = addDays(date, 1)
    return cards.filter(({ startdate, enddate }) => startdate < end && enddate > date)
  })
  watch([() => !!record.value, activeBuilding], open.reload, { immediate: true })

  /** Resolves to whether the user's own reservations loaded. */
  async function reloadReservations() {
    await Promise.all([own.reload(), open.reload()])
    return !own.hasFailed.value
  }
  watch(() => useSyncDataStore().reservationsUpdated, reloadReservations)
  void own.reload()

  async function saveBuilding(buildingid: number) {
    const answer = await useUserstatusStore().updateuserstatus({ date, buildingid })
    // A refusal is returned instead of the new records, not thrown.
    if (answer && !Array.isArray(answer)) throw answer
    wasPicked.value = true
  }

  return reactive({
    record,
    /** True once the status has loaded, failed or timed out, even if the day has none. */
    isStatusKnown: isKnown,
    activeBuilding,
    wasPicked,
    saveBuilding,
    reservations,
    isRead: computed(() => !!own.answer.value),
    hasFailed: own.hasFailed,
    /** The buildings in which the chosen colleagues are. */
    buildings: there.answer,
    hasFailedColleagues: there.hasFailed,
    openReservations: computed(() =>
      (open.answer.value ?? []).filter(({ enddate }) => enddate > clock.utcminute),
    ),
    /** Call after an action. Rejects if the reload fails, so that the action reports it. */
    async refreshReservations() {
      if (!(await reloadReservations())) throw new Error('The day couldn’t be read again')
    },
    async reload() {
      const [isRead] = await Promise.all([reloadReservations(), there.reload()])
      return isRead
    },
  })
}
