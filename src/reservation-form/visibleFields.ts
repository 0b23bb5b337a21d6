import { FIELD_DATATYPES } from '@/core/codes'
import { FORM_FIELD_CODES, FORM_SELECTION, SEARCH_FILTER_KEYS } from '@/core/formCodes'
import type {
  FieldDefinition,
  ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { inOrder, type BookingForm } from './formForPlaces'

/** A field of the form: a built-in one, or one that the organisation has defined. */
export interface VisibleField {
  fguid: string
  code: string
  definition?: FieldDefinition
}

interface Asked {
  form: BookingForm
  definitions: readonly FieldDefinition[]
  reservation: Pick<ReservationOccurrence, 'locations' | 'categories' | 'services'>
  /** The user groups of the person for whom it is booked. */
  groups: readonly number[]
  /** Whether any service is available or already chosen. */
  hasServices: boolean
  /** Categories to which some service is limited. */
  serviceCategories: readonly number[]
}

const builtIn = new Set<string>(Object.values(FORM_FIELD_CODES))

/** The fields to show for this reservation, in the form's order. */
export function visibleFields(asked: Asked): VisibleField[] {
  return inOrder(asked.form).flatMap(({ fguid, code, visible }) => {
    if (!visible) return []
    if (builtIn.has(code))
      return code === FORM_FIELD_CODES.SERVICES && !asked.hasServices ? [] : { fguid, code }
    const definition = asked.definitions.find((candidate) => candidate.code === code)
    return definition && concerns(definition, asked) ? { fguid, code, definition } : []
  })
}

/**
 * Whether a custom field applies. Of its limits to categories, locations and services, only the
 * first that is set counts.
 */
function concerns(field: FieldDefinition, asked: Asked): boolean {
  const { reservation, groups } = asked
  const formId = Math.max(asked.form.id, FORM_SELECTION.NO_FORM)
  const isLink = field.code === SEARCH_FILTER_KEYS.COMBINED_LINK_CODE
  if (isLink && field.datatype === FIELD_DATATYPES.IMAGES) return false
  if (field.groups?.length && groups.length && !shares(field.groups, groups)) return false
  if (field.forms?.length && !(formId ? field.forms.includes(formId) : field.showWhenNoForm))
    return false
  if (field.categories?.length)
    return (
      shares(reservation.categories, field.categories) ||
      shares(reservation.categories, asked.serviceCategories)
    )
  if (field.locations?.length) return shares(field.locations, reservation.locations)
  if (field.services?.length) return shares(field.services, reservation.services)
  return true
}

function shares(some: readonly number[], others: readonly number[]) {
  return some.some((id) => others.includes(id))
}
