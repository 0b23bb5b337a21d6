import { FIELD_DATATYPES, PERSONAL_RESOURCE_CATEGORIES } from '../codes'
import type { LocationField, LocationRecord } from '../records/places/location'

const LIST_DATATYPES: readonly number[] = [
  FIELD_DATATYPES.BITWISE,
  FIELD_DATATYPES.LIST,
  FIELD_DATATYPES.LOCATION_DRILLDOWN,
]

/** A location's custom field values by field name, in the form that search filters compare with. */
export function getFieldValuesByName(location: LocationRecord): Record<string, unknown> {
  return Object.fromEntries(
    (location.fields ?? []).map((field) => [field.fieldname, comparableValue(field)]),
  )
}

function comparableValue({ datatype, value }: LocationField): unknown {
  if (LIST_DATATYPES.includes(datatype)) return Array.isArray(value) ? value : [value ?? []].flat()
  // No wanted number is small enough for a location that doesn't state its own.
  if (datatype === FIELD_DATATYPES.NUMBER && Number.isNaN(Number.parseFloat(String(value))))
    return Number.NEGATIVE_INFINITY
  return value ?? ''
}

export function isLocationHidden(location: LocationRecord | null | undefined): boolean {
  return Boolean(
    location?.fields?.some((field) => field.fieldname === 'locationHidden' && field.value),
  )
}

/** Whether people book this type of resource for themselves, such as a desk. */
export function isPersonalResourceType(
  id: number,
  resourceTypes: readonly { id: number; resourcetypecategory?: string }[] = [],
): boolean {
  const category = resourceTypes.find((type) => type.id === id)?.resourcetypecategory
  return Object.values<string | undefined>(PERSONAL_RESOURCE_CATEGORIES).includes(category)
}
