import { LOCATION_TYPES, type LocationType } from '../codes'

interface FilteredLocation {
  id: number
  locationtype: LocationType
  resourcetypes: readonly number[]
  fieldsValues: Record<string, unknown>
}

/** Field ids of the filters that have a rule of their own; true when there is no such field. */
export interface NamedFilterIds {
  resourcetypefilter: string | true
  locationfilter: string | true
  seatingCapacity: string | true
  locationImages: string | true
}

/** Whether a location passes every filter; `values` holds the wanted values by field id. */
export function locationMatchesFilter(
  location: FilteredLocation,
  values: Record<string, unknown>,
  filterIds: NamedFilterIds,
): boolean {
  return (
    location.locationtype === LOCATION_TYPES.LOCATION &&
    Object.entries(values).every(([fieldId, wanted]) =>
      Array.isArray(wanted)
        ? matchesList(location, fieldId, wanted.map(Number), filterIds)
        : matchesValue(location.fieldsValues[fieldId], wanted, fieldId, filterIds),
    )
  )
}

function matchesList(
  location: FilteredLocation,
  fieldId: string,
  wanted: number[],
  filterIds: NamedFilterIds,
): boolean {
  if (!wanted.length || fieldId === filterIds.locationImages) return true
  if (fieldId === filterIds.locationfilter) return wanted.includes(location.id)
  if (fieldId === filterIds.resourcetypefilter)
    return wanted.some((id) => location.resourcetypes.includes(id))
  const own = location.fieldsValues[fieldId]
  if (Array.isArray(own)) return wanted.some((entry) => own.includes(entry))
  return typeof own === 'string' && wanted.some((entry) => own.includes(String(entry)))
}

function matchesValue(
  own: unknown,
  wanted: unknown,
  fieldId: string,
  filterIds: NamedFilterIds,
): boolean {
  if (wanted === undefined || wanted === null || wanted === own) return true
  // Numbers are the least that will do.
  if (fieldId === filterIds.seatingCapacity || typeof wanted === 'number')
    return !(Number(own ?? 0) < Number(wanted))
  if (typeof wanted === 'boolean') return !wanted || Boolean(own)
  return wanted === ''
}
