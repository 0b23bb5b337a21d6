import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { SEARCH_FILTER_KEYS } from '@/core/formCodes'
import type { FastLocation } from '@/core/places/fastLocation'
import {
  isHiddenFrom,
  locationMatchesFilter,
  readLocationFilter,
} from '@/core/places/locationFilter'
import { groupIdsOf } from '@/core/records/people/user'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserStore } from '@/people/userStore'
import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import type { StoredFilter } from '@/profile/storedFilter'
import { filterKey, useUserProfileStore } from '@/profile/userProfileStore'
import { filterLimits } from './filterLimits'

/** The most places that the grid shows. */
export const MAX_HEADER_LOCATIONS = 100

export type Places = ReturnType<typeof usePlaces>

/** The places on the grid: the search results, or else those that pass the filter. */
export function usePlaces(selected: () => ReservationOccurrence | undefined) {
  const { profile, KEYS, profileCfk } = useUserProfileStore()
  const settings = useSettingsStore()
  const info = useLocationInfoStore()
  const filters = useLocationFiltersStore()

  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  async function load() {
    state.value = 'loading'
    try {
      await Promise.all([filters.getLocationFilters2(), info.loadFastLocations()])
      state.value = 'ready'
    } catch (error) {
      console.error(error)
      state.value = 'failed'
    }
  }
  void load()

  /** Reloads after a change on the server. The old list stays meanwhile, and if that fails. */
  async function reload() {
    if (state.value === 'ready') await info.reloadFastLocations().catch(console.error)
    else if (state.value === 'failed') await load()
  }

  const rows = computed(() => info.getCachedFastLocations() ?? [])
  const byId = computed(() => new Map(rows.value.map((row) => [row.id, row])))
  const fields = computed(() => filters._locationFilters ?? [])

  /** 0 without a form. */
  const formId = computed(() => {
    const stored = Number.parseInt(String(profile.getValue(KEYS.schedulerDefaultForm)), 10)
    const isKnown = stored === 0 || settings.forms.some(({ id }) => id === stored)
    return isKnown ? stored : (settings.forms[0]?.id ?? 0)
  })
  const form = computed(() => settings.forms.find(({ id }) => id === formId.value))
  const filter = computed(() => profileCfk(formId.value))
  const limits = computed(() => {
    const ofForms = new Set(settings.forms.flatMap(({ resourcetypes }) => resourcetypes))
    return filterLimits(fields.value, filter.value, {
      looseTypes: settings.resourceTypes.filter(({ id }) => !ofForms.has(id)),
      nameOf: (id) => byId.value.get(Number(id))?.name,
    })
  })

  const groups = computed(() => groupIdsOf(useUserStore().targetUser))
  const isVisible = (row: FastLocation) => !isHiddenFrom(row, fields.value, groups.value)
  /** All places that pass the filter, without the limit. */
  const matching = computed(() => {
    if (state.value !== 'ready') return []
    const wanted = readLocationFilter(fields.value, filter.value)
    return rows.value.filter((row) => locationMatchesFilter(row, wanted) && isVisible(row))
  })

  /** The ids found by the search; null without a search. */
  const found = shallowRef<readonly number[] | null>(null)
  const wanted = computed(() => {
    const rows = found.value?.flatMap((id) => byId.value.get(id) ?? [])
    return rows?.filter(isVisible) ?? matching.value
  })

  const keepsSelected = computed(() => profile.getValue(KEYS.schedulerKeepSelected) !== false)
  /** The selected reservation's places that the filter or search left out when it last changed. */
  const pinned = shallowRef<readonly FastLocation[]>([])
  function pin() {
    const shown = new Set(wanted.value.slice(0, MAX_HEADER_LOCATIONS))
    const own = keepsSelected.value ? (selected()?.locations ?? []) : []
    pinned.value = own
      .flatMap((id) => byId.value.get(Number(id)) ?? [])
      .filter((row) => !shown.has(row) && isVisible(row))
  }
  watch([wanted, keepsSelected], pin, { flush: 'sync', immediate: true })
  const columns = computed(() => [...pinned.value, ...wanted.value.slice(0, MAX_HEADER_LOCATIONS)])

  /** Maps combined rooms to their parts, and parts to their combined rooms. */
  const joinedRooms = computed(() => {
    const joined = new Map<number, number[]>()
    const field = fields.value.find(
      ({ fieldname }) => fieldname === SEARCH_FILTER_KEYS.COMBINED_LINK_CODE,
    )
    if (!field) return joined
    const join = (one: number, other: number) =>
      joined.set(one, [...(joined.get(one) ?? []), other])
    for (const { id, fieldsValues } of rows.value) {
      for (const part of [fieldsValues[field.id] ?? []].flat().map(Number)) {
        if (!part || part === id) continue
        join(id, part)
        join(part, id)
      }
    }
    return joined
  })

  // The value applies at once. If saving fails, it is sent again with the next change.
  const save = (key: string, value: unknown) => profile.setKey(key, value).catch(console.error)

  function applyFilter(form: number, values: StoredFilter) {
    void save(filterKey(form), values)
    if (form !== formId.value) void save(KEYS.schedulerDefaultForm, form)
  }

  return proxyRefs({
    state,
    load,
    reload,
    rows,
    byId,
    fields,
    formId,
    form,
    filter,
    limits,
    matching,
    found,
    /** Puts the selected reservation's places in front, where they are missing. */
    pin,
    columns,
    hasMore: computed(() => wanted.value.length > MAX_HEADER_LOCATIONS),
    joined: (place: number): readonly number[] => joinedRooms.value.get(place) ?? [],
    keepsSelected,
    toggleKeepsSelected: () => save(KEYS.schedulerKeepSelected, !keepsSelected.value),
    applyFilter,
    /** Resets the filter to the form's resource types. */
    clearFilters: () =>
      applyFilter(formId.value, {
        resourcetypefilter: [...(form.value?.resourcetypes ?? [])],
        locationfilter: [],
      }),
    clearFilter(fieldname: string) {
      const { [fieldname]: _, ...others } = filter.value
      applyFilter(formId.value, others)
    },
  })
}
