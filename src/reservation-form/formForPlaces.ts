import { FORM_FIELD_CODES, FORM_SELECTION } from '@/core/formCodes'
import type { BookingFormDefinition, BookingFormField } from '@/core/records/bookingForm'
import type { LocationRecord } from '@/core/records/places/location'
import type { FieldDefinition } from '@/core/records/reservations/reservation'

/** The form's definition: one of the organisation's booking forms, or one built for the places. */
export type BookingForm = Pick<
  BookingFormDefinition,
  'name' | 'menu' | 'fields' | 'resourcetypes' | 'groups' | 'workperiods'
> & {
  /** A `FORM_SELECTION` value when no single form of the organisation fits. */
  id: number
  enableworkperiods?: boolean
  enforceworkperiods?: boolean
  /** Ids of the forms that were combined. */
  combined_ids?: number[]
}

const standardFields = [
  FORM_FIELD_CODES.CATEGORIES,
  FORM_FIELD_CODES.SUBJECT,
  FORM_FIELD_CODES.TIME,
  FORM_FIELD_CODES.PREP_CLEANUP,
  FORM_FIELD_CODES.RECURRING,
  FORM_FIELD_CODES.LOCATION,
  FORM_FIELD_CODES.HOSTS,
  FORM_FIELD_CODES.ATTENDEES,
  FORM_FIELD_CODES.SERVICES,
  FORM_FIELD_CODES.PRIVACY,
  FORM_FIELD_CODES.SHOWTIMEASFREE,
  FORM_FIELD_CODES.NOTES,
].map((code): BookingFormField => ({ fguid: code, code, visible: true }))

/** For a reservation whose places belong to no form: the standard fields plus its custom ones. */
export function formWithoutPlaces(name: string, fields: readonly FieldDefinition[]): BookingForm {
  const own = fields.map(({ id, fieldname, code = fieldname, enabled }) => ({
    fguid: String(id),
    code,
    visible: enabled,
  }))
  return {
    id: FORM_SELECTION.NO_FORM,
    name,
    menu: name,
    fields: [...standardFields, ...own],
    resourcetypes: [],
    groups: [],
    workperiods: [],
  }
}

interface Forms {
  /** Each resource type's forms, in the organisation's order. */
  formsByResourceType: Readonly<Record<number, readonly BookingFormDefinition[]>>
  /** The form with which the reservation was begun. */
  activeForm?: BookingFormDefinition
  /** The name to give a combined form. */
  name: string
}

/** The form for the places, combined if needed, or `activeForm` if they belong to no form. */
export function formForPlaces(
  places: readonly Pick<LocationRecord, 'resourcetypes'>[],
  { formsByResourceType, activeForm, name }: Forms,
): BookingForm | undefined {
  if (!places.length) return undefined
  const types = new Set(places.flatMap(({ resourcetypes }) => resourcetypes ?? []))
  const forms = [...new Set([...types].flatMap((type) => formsByResourceType[type] ?? []))]
  if (forms.length < 2) return forms[0] ?? activeForm
  return forms.find(({ id }) => id === activeForm?.id) ?? combined(forms, name)
}

function combined(forms: readonly BookingFormDefinition[], name: string): BookingForm {
  const fields = new Map<string, BookingFormField>()
  for (const field of forms.flatMap(inOrder)) {
    const known = fields.get(field.code)
    const visible = Boolean(known?.visible || field.visible)
    // Drop `displayorder`, so that the fields stay in order of first appearance.
    fields.set(field.code, { ...(known ?? field), visible, displayorder: undefined })
  }
  const [first] = forms
  const isSamePeriods = forms.every(
    (form) => form.enableworkperiods && periodsOf(form) === (first && periodsOf(first)),
  )
  return {
    id: FORM_SELECTION.MULTIPLE,
    name,
    menu: name,
    fields: [...fields.values()],
    resourcetypes: [...new Set(forms.flatMap(({ resourcetypes }) => resourcetypes))],
    groups: [...new Set(forms.flatMap(({ groups }) => groups))],
    combined_ids: forms.map(({ id }) => id),
    enableworkperiods: isSamePeriods,
    workperiods: isSamePeriods && first ? [...first.workperiods] : [],
  }
}

function periodsOf({ workperiods }: BookingFormDefinition) {
  return workperiods.map(({ startsat, endsat }) => `${startsat}-${endsat}`).join()
}

/** Fields without a `displayorder` come last. */
export function inOrder({ fields }: Pick<BookingForm, 'fields'>): BookingFormField[] {
  const placeOf = ({ displayorder = Infinity }: BookingFormField) => displayorder
  return fields.toSorted((a, b) => (placeOf(a) === placeOf(b) ? 0 : placeOf(a) - placeOf(b)))
}
