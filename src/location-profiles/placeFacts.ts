import { splitBitmask } from '@/core/bitmask'
import { FIELD_DATATYPES } from '@/core/codes'
import { formatTime } from '@/core/dates/formatTime'
import { SEARCH_FILTER_KEYS } from '@/core/formCodes'
import { AMENITY_ICONS } from '@/core/serverIcons'
import type { LocationField } from '@/core/records/places/location'
import type { Service } from '@/core/records/reservations/service'
import { readDateValue } from '@/forms/fieldValue'

export interface Amenity {
  name: string
  icon?: string
  value?: string | number
}

const ICONS = new Map<string | undefined, string>([
  [SEARCH_FILTER_KEYS.PROJECTOR, AMENITY_ICONS.PROJECTOR],
  [SEARCH_FILTER_KEYS.REFRESHMENTS, AMENITY_ICONS.REFRESHMENTS],
  [SEARCH_FILTER_KEYS.VIDEO_CONFERENCING, AMENITY_ICONS.VIDEO_CONFERENCING],
])

const { CHECKBOX, NUMBER, SLIDER } = FIELD_DATATYPES

/** The fields that members of the given user groups may see. */
export function fieldsFor(fields: readonly LocationField[], userGroups: readonly number[]) {
  return fields.filter(
    ({ groups }) => !groups?.length || groups.some((group) => userGroups.includes(group)),
  )
}

/** What a place is equipped with. */
export function amenitiesOf(fields: readonly LocationField[]): Amenity[] {
  return fields.flatMap(({ name = '', code, datatype, value }) => {
    if (!value) return []
    const icon = ICONS.get(code) ?? (datatype === CHECKBOX ? AMENITY_ICONS.CHECKBOX : undefined)
    const amount = datatype === NUMBER || datatype === SLIDER ? (value as number) : undefined
    return icon || amount ? { name, icon, value: amount } : []
  })
}

/** Date and time format patterns, in the language packs' notation. */
export interface Patterns {
  date: string
  time: string
}

/** The fields other than checkboxes, numbers and sliders, as name and text. */
export function factsOf(fields: readonly LocationField[], patterns: Patterns) {
  return fields
    .filter(({ datatype }) => ![CHECKBOX, NUMBER, SLIDER].some((type) => type === datatype))
    .map((field) => ({ name: field.name ?? '', text: fieldText(field, patterns) }))
    .filter(({ text }) => text)
}

export function fieldText(
  { datatype, value, source }: LocationField,
  { date, time }: Patterns,
): string {
  if (!value) return ''
  const chosen = (ids: readonly unknown[]) =>
    (source ?? [])
      .filter(({ id }) => ids.some((wanted) => String(wanted) === String(id)))
      .map(({ text }) => text)
      .join(', ')
  switch (datatype) {
    case FIELD_DATATYPES.PASSWORD:
      return '*'.repeat(String(value).length)
    case FIELD_DATATYPES.DATE:
      return spanText(value, date)
    case FIELD_DATATYPES.TIME:
      return spanText(value, time)
    case FIELD_DATATYPES.DATETIME:
      return spanText(value, `${date} ${time}`)
    case FIELD_DATATYPES.LOCATION_DRILLDOWN:
      return Array.isArray(value) && value.length ? String(value.length) : ''
    case FIELD_DATATYPES.RESOURCE_TYPE:
    case FIELD_DATATYPES.LIST:
      return chosen([value].flat())
    case FIELD_DATATYPES.BITWISE:
      return chosen(splitBitmask(Number(value), 52))
    case FIELD_DATATYPES.IMAGES:
      return ''
    default:
      // Lists of people or files have no text of their own.
      return typeof value === 'object' ? '' : String(value)
  }
}

/** One date, or the first and last of several. */
function spanText(value: unknown, pattern: string) {
  const { lower, upper } = (
    typeof value === 'object' && !(value instanceof Date) ? value : { lower: value }
  ) as { lower?: unknown; upper?: unknown }
  return [lower, upper]
    .map((end) => formatTime(readDateValue(end), pattern))
    .filter(Boolean)
    .join(' – ')
}

export interface ServiceType {
  id: number
  name: string
  services: Service[]
}

/** The services available at a place, grouped by type. */
export function serviceTypesAt(locationId: number, services: readonly Service[]): ServiceType[] {
  const types = new Map<number, ServiceType>()
  for (const service of services) {
    const { servicetype: id, servicetypes, servicetypetext, locations } = service
    if (locations?.length && !locations.includes(locationId)) continue
    const named = servicetypes?.find(({ Key }) => Key === id)?.Value
    const type = types.get(id) ?? { id, name: servicetypetext ?? named ?? '', services: [] }
    type.services.push(service)
    types.set(id, type)
  }
  return [...types.values()]
}
