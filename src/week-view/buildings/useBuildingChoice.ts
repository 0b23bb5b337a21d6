/*
 * Fills the building list from one of two sources: pages of a server search when there is text,
 * otherwise suggestions built from colleague counts, the user's own places and the chosen
 * building. Both go through `read`, which runs once at the start, again when typing pauses, and on
 * request for more or a retry. Reads may overlap, and only the newest may change the shared state.
 */
import { watchDebounced } from '@vueuse/core'
import { computed, ref, shallowRef } from 'vue'
import { getBuildings } from '@/core/endpoints/buildings'
import type { ColleagueBuilding } from '@/core/records/people/colleagueBuilding'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { PROFILE_KEYS } from '@/profile/userPreferences'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import {
  buildingAbove,
  busiestBuildings,
  ITEMS_PER_PAGE,
  suggestBuildings,
} from './suggestBuildings'

/** Which buildings are offered: suggestions, or whatever a search finds. */
export function useBuildingChoice(options: {
  /** Where the chosen colleagues are. */
  buildings?: readonly ColleagueBuilding[]
  /**
   * Looked up at each suggestion; a change alone doesn't start a new read.
   */
  chosen?: number | null
}) {
  const text = ref('')
  const ids = shallowRef<readonly number[]>([])
  const total = ref(0)
  const state = ref<'reading' | 'read' | 'failed'>('reading')
  let latest = 0
  let wasMore = false

  async function read(isMore = false) {
    // An older read finds its number outdated after waiting and leaves without touching anything,
    // so a slow answer can't replace a newer one.
    const mine = ++latest
    wasMore = isMore
    state.value = 'reading'
    try {
      const search = text.value.trim()
      // The next page starts after the ids already held. Suggestions report a total of 0, which
      // keeps `hasMore` false for them.
      const found = search
        ? await find(search, isMore ? ids.value.length : 0)
        : { ids: await suggest(), total: 0 }
      if (mine !== latest) return
      ids.value = isMore ? [...new Set([...ids.value, ...found.ids])] : found.ids
      total.value = found.total
      state.value = 'read'
    } catch (error) {
      if (mine !== latest) return
      console.error(error)
      // Don't keep showing the results of the previous search text.
      if (!isMore) ids.value = []
      state.value = 'failed'
    }
  }

  async function find(search: string, offset: number) {
    const answer = await getBuildings({
      search: { fields: ['name', 'address'], values: [`%${search}%`] },
      fields: ['locationid'],
      pageCount: ITEMS_PER_PAGE,
      pageOffset: offset,
    })
    const rows = answer?.view ?? []
    return { ids: rows.map(({ locationid }) => locationid), total: answer?.rowcount ?? rows.length }
  }

  async function suggest() {
    const preferred = useSettingsStore().preferredBuildingLocationId
    // Without colleagues, the first page of all buildings stands in. Equal counts of 0 keep the
    // server's order, because `toSorted` is stable.
    const buildings = options.buildings?.length
      ? options.buildings
      : (await find('', 0)).ids.map((locationid) => ({ locationid, count: 0 }))
    const base = busiestBuildings(buildings, preferred)
    return suggestBuildings(base, await ownBuildings(), options.chosen ?? undefined)
  }

  /** The buildings of the user's home and primary locations, skipping any that fail to load. */
  async function ownBuildings() {
    const { loadById, getLocationsGroupsList } = useLocationInfoStore()
    const home = useFeatureFlagsStore().isHomeLocationEnabled
      ? useUserProfileStore().profile.getValue(PROFILE_KEYS.HOME_LOCATION)
      : []
    const primary = useUserStore().primaryUser?.locations
    const places = [home, primary].flatMap((list) => (Array.isArray(list) ? list.map(Number) : []))
    // Each load catches its own failure, as a single rejection would fail them all. Without
    // groups, only places that are buildings themselves still count.
    const [groups, ...records] = await Promise.all([
      getLocationsGroupsList().catch(() => []),
      ...places.map((id) => loadById(id).catch(() => null)),
    ])
    return records.flatMap((record) => (record && buildingAbove(record, groups)) || [])
  }

  void read()
  watchDebounced(text, () => read(), { debounce: 300 })

  return {
    text,
    ids,
    state,
    hasMore: computed(() => state.value !== 'failed' && ids.value.length < total.value),
    readMore: () => read(true),
    // Repeats the kind of read that failed, so a failed further page is fetched again without
    // losing the list.
    retry: () => read(wasMore),
  }
}
