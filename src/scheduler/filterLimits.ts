/*
 * Turns stored filter values into short chip texts. filterLimits walks the fields in their order,
 * looks up each value by the field's fieldname and asks limitText for the words; the datatype
 * decides how the value is read. An empty text means no chip, so unset values and unusable numbers
 * drop out of the result.
 */
import { FIELD_DATATYPES } from '@/core/codes'
import type { LocationFilterField } from '@/core/records/places/locationSearch'
import type { ResourceType } from '@/core/records/places/resourceType'
import { selectedIds } from '@/forms/inputs/selectedIds'
import type { StoredFilter } from '@/profile/storedFilter'

/** An active filter, as its chip shows it. */
export interface FilterLimit {
  fieldname: string
  text: string
  icon: string
}

export interface KnownNames {
  /** Resource types without a booking form. The others need no chip: the button names their form. */
  looseTypes: readonly ResourceType[]
  nameOf: (place: number | string) => string | undefined
}

const types = FIELD_DATATYPES

export function filterLimits(
  fields: readonly LocationFilterField[],
  filter: StoredFilter,
  names: KnownNames,
): FilterLimit[] {
  return fields.flatMap((field) => {
    const { fieldname, datatype } = field
    const text = limitText(field, filter[fieldname], names)
    const icon = datatype === types.LOCATION_DRILLDOWN ? 'map-marker-outline' : 'filter-variant'
    return text ? { fieldname, text, icon } : []
  })
}

/** Empty when the field isn't set. */
function limitText(field: LocationFilterField, value: unknown, names: KnownNames): string {
  const { name, datatype, source } = field
  // An empty array is truthy, so it needs the length test; null, 0, false and an empty string
  // count as not set.
  const isSet = Array.isArray(value) ? value.length > 0 : Boolean(value)
  if (!isSet) return ''
  switch (datatype) {
    case types.LIST:
    case types.BITWISE: {
      const ids = selectedIds(value, datatype === types.BITWISE)
      // Going through the source keeps its order and drops ids that it doesn't have.
      const chosen = (source ?? []).filter(({ id }) => ids.has(String(id)))
      return chosen.map(({ text }) => text).join(', ')
    }
    case types.RESOURCE_TYPE: {
      const ids = selectedIds(value)
      const chosen = names.looseTypes.filter(({ id }) => ids.has(String(id)))
      return chosen.map((type) => type.name).join(', ')
    }
    case types.LOCATION_DRILLDOWN: {
      // Places without a known name are left out before counting: of three places with one
      // unknown, the chip shows the first name and +1. With none known, the field's name stands
      // in, so the chip doesn't vanish.
      const [first, ...others] = [...selectedIds(value)].flatMap((id) => names.nameOf(id) ?? [])
      if (!first) return name
      return others.length ? `${first} +${others.length}` : first
    }
    case types.NUMBER:
    case types.SLIDER:
      // A number filter is a minimum.
      return Number(value) ? `${name} ≥ ${Number(value)}` : ''
    case types.TEXT:
    case types.MEMO:
      return String(value)
    case types.DATE:
    case types.TIME:
    case types.DATETIME: {
      // A range object is truthy even when both ends are null, so the ends decide here.
      const { lower, upper } = Object(value) as { lower?: unknown; upper?: unknown }
      return lower || upper ? name : ''
    }
    default:
      return name
  }
}
