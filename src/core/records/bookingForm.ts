/** This client's platform id; forms for other platforms are ignored. */
const PLATFORM = 4

export interface WorkPeriod {
  id: number
  name: string
  /** Minutes from midnight. */
  startsat: number
  endsat: number
  preselect: boolean
}

export interface BookingFormField {
  fguid: string
  code: string
  visible?: boolean
  displayorder?: number
}

/** A booking form as the server sends it. */
export interface BookingFormRecord {
  id: number
  name: string
  /** The label under which the form is offered. */
  menu?: string
  displayorder: number
  formplatforms: number[] | null
  fields: (Omit<BookingFormField, 'code'> & { code?: string })[] | null
  groups?: number[]
  workperiods?: WorkPeriod[]
  enableworkperiods?: boolean
  enforceworkperiods?: boolean
  enablequickbook?: boolean
  /** Also offered on days at home. */
  enableathome?: boolean
  hideAttendees?: boolean
  simpleaccelerator?: boolean
  resourcetypes?: number[]
}

export type BookingFormDefinition = ReturnType<typeof readBookingForm>

/** The forms that this application offers, in the server's order. */
export function readBookingForms(forms: BookingFormRecord[]) {
  return forms.filter((form) => form.formplatforms?.includes(PLATFORM)).map(readBookingForm)
}

function readBookingForm(form: BookingFormRecord) {
  const workperiods = [...(form.workperiods ?? [])].sort((a, b) => a.startsat - b.startsat)
  const resourcetypes = form.resourcetypes ?? []
  return {
    ...form,
    fields: (form.fields ?? [])
      .filter(({ fguid }) => fguid !== 'location')
      .map((field): BookingFormField => ({ ...field, code: field.code ?? field.fguid })),
    groups: form.groups ?? [],
    workperiods,
    workPeriods: workperiods.map(({ endsat, id, name, preselect, startsat }) => ({
      endsat,
      id,
      name,
      preselect,
      startsat,
    })),
    enableWorkPeriods: form.enableworkperiods,
    resourcetypes,
    resourceTypes: resourcetypes,
  }
}
