import type { FastLocation } from '@/core/places/fastLocation'
import { fullySelectedIds, treeOfTypes } from '@/core/places/locationSelection'
import { PROFILE_KEYS } from './userPreferences'
import type { StoredFilter } from './storedFilter'

type Values = Record<string, unknown>

/** The current version of the stored preferences' format. */
export const REVISION = 2

const { CACHE_FILTER_KEY } = PROFILE_KEYS
const filterKey = new RegExp(`^${CACHE_FILTER_KEY}\\d*$`)

/** Migrates preferences from an older revision. */
export async function upgradePreferences(
  values: Values,
  loadHierarchy: () => Promise<readonly FastLocation[]>,
): Promise<Values> {
  const revision = Number(values.r) || 0
  if (!revision) return { ...values, ...readOldFilters(values) }
  return revision === 1
    ? { ...values, ...selectWholeBranches(values, await loadHierarchy()) }
    : values
}

/** Before revision 1, the search filters (default and forms 1 to 4) were only in local storage. */
function readOldFilters(values: Values): Values {
  const filters: Values = {}
  for (const form of ['', 1, 2, 3, 4]) {
    const filter = readOldFilter(`filterObject${form}`)
    if (!filter) continue
    if (form) filters[CACHE_FILTER_KEY] ??= values[CACHE_FILTER_KEY] ?? {}
    filters[`${CACHE_FILTER_KEY}${form}`] = filter
  }
  return filters
}

function readOldFilter(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '{}').values
  } catch {
    return undefined
  }
}

/** From revision 1 to 2: each stored selection becomes the list of its fully selected nodes. */
function selectWholeBranches(values: Values, rows: readonly FastLocation[]): Values {
  const filters: Values = {}
  for (const [key, value] of Object.entries(values)) {
    const filter = value as StoredFilter | null
    if (!filterKey.test(key) || !filter?.locationfilter?.length) continue
    const types = key === CACHE_FILTER_KEY ? [] : (filter.resourcetypefilter ?? [])
    const tree = treeOfTypes(rows, types.map(Number))
    const selected = filter.locationfilter.map(toId)
    filters[key] = { ...filter, locationfilter: fullySelectedIds(selected, tree) }
  }
  return filters
}

/** Ids of places are numbers, whatever they were stored as. */
function toId(id: number | string) {
  return /^\d+$/.test(String(id)) ? Number(id) : id
}
