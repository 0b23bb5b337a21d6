/*
 * Decides whether one place passes a set of filters. Resource types and location are tested first,
 * then each place field is compared in the way that its datatype asks for. An empty list of types
 * or locations sets no limit.
 */
import { FIELD_DATATYPES } from '@/core/codes'
import { SEARCH_FILTER_KEYS } from '@/core/formCodes'
import { Fields } from '../endpoint'
import { placeFields } from './placeFields'
import type { Place } from './places'

/** Whether a place matches the search filters, which are keyed by field name. */
export function fitsFilters(place: Place, filters: Fields) {
  const kinds = filters.numbers(SEARCH_FILTER_KEYS.RESOURCE_TYPES)
  const within = filters.numbers('locationfilter')
  return (
    (!kinds.length || place.resourcetypes.some((kind) => kinds.includes(kind))) &&
    (!within.length || [place.id, ...place.pids].some((id) => within.includes(id))) &&
    placeFields.every(({ fieldname, datatype }) => {
      const wanted = filters.raw(fieldname)
      const value = Number(place.values[fieldname] ?? 0)
      switch (datatype) {
        case FIELD_DATATYPES.SLIDER:
        case FIELD_DATATYPES.NUMBER:
          return value >= Number(wanted ?? 0)
        case FIELD_DATATYPES.CHECKBOX:
          return !filters.flag(fieldname) || value === 1
        case FIELD_DATATYPES.BITWISE: {
          // A single number and a list both become one mask: [1, 4] gives 5, so a value of 7
          // passes and a value of 4 fails. No choice gives 0, which fits every value.
          const bits = [wanted ?? 0].flat().reduce((mask: number, bit) => mask | Number(bit), 0)
          return (value & bits) === bits
        }
        case FIELD_DATATYPES.LIST: {
          const choices = [wanted ?? []].flat().map(Number)
          return !choices.length || choices.includes(value)
        }
        case FIELD_DATATYPES.DATE: {
          const { lower, upper } = Object(wanted) as { lower?: string; upper?: string }
          // A missing date parses to NaN, which fails either comparison as soon as a bound is set.
          const date = Date.parse(String(place.values[fieldname] ?? ''))
          return (!lower || date >= Date.parse(lower)) && (!upper || date <= Date.parse(upper))
        }
        default:
          return true
      }
    })
  )
}
