import { FIELD_DATATYPES, type FieldDatatype } from '@/core/codes'
import { SEARCH_FILTER_KEYS } from '@/core/formCodes'
import type { LocationFilterField } from '@/core/records/places/locationSearch'
import type { StoredFilter } from '@/profile/storedFilter'

const { DEFAULT_FORM_ID, LOCATION_DRILLDOWN_CODE, RESOURCE_TYPES_CODE } = SEARCH_FILTER_KEYS

/** What a field holds when nobody has chosen anything. */
function emptyValue(datatype: FieldDatatype): unknown {
  const types = FIELD_DATATYPES
  switch (datatype) {
    case types.CHECKBOX:
      return false
    case types.SLIDER:
      return 0
    case types.NUMBER:
    case types.DATE:
    case types.TIME:
    case types.DATETIME:
      return null
    case types.LOCATION_DRILLDOWN:
    case types.RESOURCE_TYPE:
    case types.LIST:
    case types.BITWISE:
      return []
    default:
      return ''
  }
}

/** A value for each field, shown or not: the chosen one, else the field's default. */
export function filterRecord(
  fields: readonly LocationFilterField[],
  chosen: StoredFilter,
): StoredFilter {
  return Object.fromEntries(
    fields.map(({ fieldname, datatype, value }) => {
      const proposed = fieldname in chosen ? chosen[fieldname] : value || null
      const own = proposed ?? emptyValue(datatype)
      const isList = datatype !== FIELD_DATATYPES.LOCATION_DRILLDOWN || Array.isArray(own)
      return [fieldname, isList ? own : []]
    }),
  )
}

/** Whether a field belongs to the form, or to searches without one. */
function isOfForm({ forms = [], showWhenNoForm }: LocationFilterField, formId: number) {
  return (
    forms.includes(formId) || (formId === DEFAULT_FORM_ID && forms.length > 0 && showWhenNoForm)
  )
}

/** The fields shown for this form to a user in these groups. */
export function visibleFields(
  fields: readonly LocationFilterField[],
  formId: number,
  userGroups: readonly number[],
) {
  return fields.filter((field) => {
    const { groups = [], code } = field
    const isForOthers = groups.length > 0 && userGroups.length > 0
    if (isForOthers && !groups.some((id) => userGroups.includes(id))) return false
    return (
      code === LOCATION_DRILLDOWN_CODE || code === RESOURCE_TYPES_CODE || isOfForm(field, formId)
    )
  })
}

/** Keeps only the values of the fields that apply to this form. */
export function valuesOfForm(
  values: StoredFilter,
  fields: readonly LocationFilterField[],
  formId: number,
): StoredFilter {
  const kept = fields.filter((field) => !field.forms?.length || isOfForm(field, formId))
  return Object.fromEntries(kept.map(({ fieldname }) => [fieldname, values[fieldname]]))
}
