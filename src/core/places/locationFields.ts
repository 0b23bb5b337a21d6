/*
 * Answers two yes-or-no questions about places and their resource types; a missing location or
 * field list counts as not hidden.
 */
import { PERSONAL_RESOURCE_CATEGORIES } from '../codes'
import type { LocationRecord } from '../records/places/location'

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
  // An unknown id leaves `category` undefined, which the widened element type lets `includes`
  // take.
  return Object.values<string | undefined>(PERSONAL_RESOURCE_CATEGORIES).includes(category)
}
