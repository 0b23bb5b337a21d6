import { splitBitmask } from '../bitmask'
import { FIELD_DATATYPES, LOCATION_TYPES, type LocationType } from '../codes'
import { localAsUtc } from '../dates/dates'
import type { LocationField } from '../records/places/location'
import type { LocationFilterField } from '../records/places/locationSearch'

/** A full record, or a `FastLocation`, which has its field values only by id. */
interface FilteredLocation {
  id: number
  locationtype?: LocationType
  resourcetypes?: readonly number[]
  pids?: readonly number[]
  groups?: readonly number[]
  fields?: readonly LocationField[]
  fieldsValues?: Record<string, unknown>
}

type FilterField = Pick<LocationFilterField, 'id' | 'fieldname' | 'datatype'>
type Condition = (location: FilteredLocation) => boolean

/** A JavaScript number holds at most 53 bits exactly. */
const MASK_WIDTH = 53
/** These filters test a location's resource types and ancestry, not a custom field. */
const NAMED = ['resourcetypefilter', 'locationfilter']

/** Whether somebody with these groups never gets to see the location. */
export function isHiddenFrom(
  location: FilteredLocation,
  fields: readonly FilterField[],
  groupids: readonly number[],
): boolean {
  const { groups = [] } = location
  if (groups.length && !groups.some((id) => groupids.includes(id))) return true
  const id = fields.find(({ fieldname }) => fieldname === 'locationHidden')?.id
  return Boolean(valueOf(location, { id, fieldname: 'locationHidden' }))
}

/** Turns the chosen filter values, keyed by field name, into conditions on a location. */
export function readLocationFilter(
  fields: readonly FilterField[],
  chosen: Readonly<Record<string, unknown>>,
): readonly Condition[] {
  const types = listOf(chosen.resourcetypefilter)
  const places = listOf(chosen.locationfilter)
  const named: Condition = ({ id, pids = [], resourcetypes = [] }) =>
    (!types.length || hasOneOf(types, resourcetypes)) &&
    (!places.length || hasOneOf(places, [id, ...pids]))
  const others = fields.filter(({ fieldname }) => !NAMED.includes(fieldname))
  return [named, ...others.flatMap((field) => conditionOf(field, chosen[field.fieldname]) ?? [])]
}

export function locationMatchesFilter(
  location: FilteredLocation,
  filter: readonly Condition[],
): boolean {
  return (
    location.locationtype === LOCATION_TYPES.LOCATION &&
    filter.every((condition) => condition(location))
  )
}

function conditionOf(field: FilterField, wanted: unknown): Condition | undefined {
  const { datatype } = field
  switch (datatype) {
    case FIELD_DATATYPES.IMAGE:
    case FIELD_DATATYPES.IMAGES:
      return undefined
    case FIELD_DATATYPES.NUMBER:
    case FIELD_DATATYPES.SLIDER: {
      const least = Number.parseFloat(String(wanted))
      if (!least) return undefined
      return (place) => (Number.parseFloat(String(valueOf(place, field))) || 0) >= least
    }
    case FIELD_DATATYPES.CHECKBOX:
      return wanted ? (place) => Boolean(valueOf(place, field)) : undefined
    case FIELD_DATATYPES.DATE:
    case FIELD_DATATYPES.TIME:
    case FIELD_DATATYPES.DATETIME:
      return rangeCondition(field, wanted)
    case FIELD_DATATYPES.TEXT:
    case FIELD_DATATYPES.MEMO:
      return wanted ? (place) => valueOf(place, field) === wanted : undefined
    default: {
      const isMask = datatype === FIELD_DATATYPES.BITWISE
      const ids = listOf(wanted, isMask)
      return ids.length
        ? (place) => hasOneOf(ids, listOf(valueOf(place, field), isMask))
        : undefined
    }
  }
}

/** Date and time filters are ranges, with both ends inclusive. */
function rangeCondition(field: FilterField, wanted: unknown): Condition | undefined {
  const { lower, upper } = Object(wanted) as { lower?: unknown; upper?: unknown }
  const [from, to] = [lower, upper].map((end) => readingOf(end, field.datatype))
  if (from === undefined && to === undefined) return undefined
  return (place) => {
    const value = readingOf(valueOf(place, field), field.datatype)
    return value !== undefined && value >= (from ?? value) && value <= (to ?? value)
  }
}

/** The date part, the time part or both, depending on the datatype, as a sortable string. */
function readingOf(value: unknown, datatype: number): string | undefined {
  const time = value instanceof Date ? localAsUtc(value) : Date.parse(String(value))
  if (Number.isNaN(time)) return undefined
  const [day, clock] = new Date(time).toISOString().split('T')
  if (datatype === FIELD_DATATYPES.DATE) return day
  return datatype === FIELD_DATATYPES.TIME ? clock : `${day} ${clock}`
}

function valueOf(
  { fields, fieldsValues }: FilteredLocation,
  { id, fieldname }: { id?: number; fieldname: string },
): unknown {
  if (fields) return fields.find((field) => field.fieldname === fieldname)?.value
  return id === undefined ? undefined : fieldsValues?.[id]
}

/** Normalises an array, a single value, a delimited string or a bit mask to an array. */
function listOf(value: unknown, isMask = false): readonly unknown[] {
  if (Array.isArray(value)) return value
  if (!value) return []
  if (isMask) return splitBitmask(Number(value), MASK_WIDTH)
  return typeof value === 'string' ? value.split(/[\s,;]+/) : [value]
}

function hasOneOf(wanted: readonly unknown[], own: readonly unknown[]): boolean {
  return wanted.some((id) => own.some((entry) => String(entry) === String(id)))
}
