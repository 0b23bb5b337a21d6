/*
 * Builds the booking forms that people choose from, the custom fields that some forms ask for, and
 * the reservation categories. Each form starts from shared defaults, overrides what differs, and
 * gets its field list from `fields`, which numbers the codes by position. Forms and custom fields
 * point at each other: a form lists a field's code, and the field lists the form's id in `forms`.
 * Nothing checks that the two sides agree, so change them together. The visible wording doubles as
 * the lookup key in `inLanguage.ts`, so a reworded text needs its key changed there too.
 */
import { FIELD_DATATYPES } from '@/core/codes'
import { FORM_FIELD_CODES } from '@/core/formCodes'
import { RESOURCE } from '../places/placeFields'

/** The platforms a form is meant for; this client is number 4. */
const everywhere = [1, 2, 4]

/**
 * Times are minutes after midnight: 8 * 60 = 480 is 08:00, 780 is 13:00 and 1080 is 18:00. The
 * first period ends exactly where the second begins, so the two cover the day without a gap. The
 * desk and parking forms share this one array, so a change made in place would show in both.
 */
const halfDays = [
  { id: 1, name: 'Morning', startsat: 8 * 60, endsat: 13 * 60, preselect: true },
  { id: 2, name: 'Afternoon', startsat: 13 * 60, endsat: 18 * 60, preselect: true },
]

/**
 * Spread first in each form, so that whatever the form sets itself wins. The spread is shallow:
 * forms that don't override `groups` or `formplatforms` hold the very same arrays. The cast gives
 * the empty `workperiods` the element type of `halfDays`, which some forms put in its place.
 */
const common = {
  enabled: true,
  languageid: 0,
  system: false,
  formplatforms: everywhere,
  groups: [],
  workperiods: [] as typeof halfDays,
  enableworkperiods: false,
  enforceworkperiods: false,
  enablequickbook: false,
  enableathome: false,
  hideAttendees: false,
  simpleaccelerator: false,
}

/**
 * The order here is the order on the form, because `fields` derives `displayorder` from the
 * position. Moving a line moves the field.
 */
const meetingFields = [
  FORM_FIELD_CODES.SUBJECT,
  FORM_FIELD_CODES.TIME,
  FORM_FIELD_CODES.RECURRING,
  FORM_FIELD_CODES.LOCATION,
  FORM_FIELD_CODES.HOSTS,
  FORM_FIELD_CODES.ATTENDEES,
  FORM_FIELD_CODES.SERVICES,
  FORM_FIELD_CODES.PREP_CLEANUP,
  FORM_FIELD_CODES.CATEGORIES,
  FORM_FIELD_CODES.PRIVACY,
  FORM_FIELD_CODES.SHOWTIMEASFREE,
  FORM_FIELD_CODES.ANYONE_CAN_ENROL,
  FORM_FIELD_CODES.CONFIRM_ATTENDANCE,
  FORM_FIELD_CODES.NOTES,
]

/**
 * The shorter list for bookings without attendees or services. The pool car form puts the subject
 * in front of it, which shifts the time from position 1 to 2 on that form.
 */
const ownFields = [
  FORM_FIELD_CODES.TIME,
  FORM_FIELD_CODES.RECURRING,
  FORM_FIELD_CODES.LOCATION,
  FORM_FIELD_CODES.HOSTS,
  FORM_FIELD_CODES.NOTES,
]

/**
 * The ids are referred to by number elsewhere: by `forms` in `reservationFields` below and by the
 * chat hooks in `scripts.ts`. The closing `map` takes `guid` from the id but `displayorder` from
 * the position, so reordering the array changes the menu order and leaves the identifiers alone.
 */
export const forms = [
  {
    ...common,
    id: 1,
    name: 'Book a desk for the day or half of it',
    menu: 'Desks',
    resourcetypes: [RESOURCE.desk],
    enableworkperiods: true,
    enablequickbook: true,
    hideAttendees: true,
    workperiods: halfDays,
    fields: fields(ownFields),
  },
  {
    ...common,
    id: 2,
    name: 'Book a room for a meeting or an event',
    menu: 'Meeting rooms',
    resourcetypes: [RESOURCE.meetingRoom, RESOURCE.combinedRoom],
    enableathome: true,
    fields: fields(meetingFields, ['costcentre', 'visitors', 'setupby']),
  },
  {
    ...common,
    id: 3,
    name: 'Book a bay in the Quay car park',
    menu: 'Parking',
    resourcetypes: [RESOURCE.parking],
    enableworkperiods: true,
    enforceworkperiods: true,
    hideAttendees: true,
    workperiods: halfDays,
    fields: fields(ownFields, ['numberplate']),
  },
  {
    ...common,
    id: 4,
    name: 'Book a car, charged and ready',
    menu: 'Pool cars',
    resourcetypes: [RESOURCE.vehicle],
    fields: fields([FORM_FIELD_CODES.SUBJECT, ...ownFields]),
  },
  {
    ...common,
    id: 5,
    name: 'Book an office or the wellbeing room',
    menu: 'Private rooms',
    resourcetypes: [RESOURCE.office, RESOURCE.facility],
    simpleaccelerator: true,
    hideAttendees: true,
    fields: fields(ownFields),
  },
  {
    ...common,
    id: 6,
    name: 'For the reception’s own screen',
    menu: 'Visitor badge',
    formplatforms: [1],
    resourcetypes: [],
    fields: fields([FORM_FIELD_CODES.SUBJECT]),
  },
].map((form, index) => ({ ...form, guid: `form-${form.id}`, displayorder: index + 1 }))

/**
 * Called while `forms` is being initialised, which works because function declarations are
 * hoisted. `custom` takes codes from `reservationFields`; they come after the standard ones.
 */
function fields(codes: string[], custom: string[] = []) {
  // Numbering starts at 1 and runs on across both lists. The parking form has five own fields, so
  // `numberplate` gets 6; the meeting form has fourteen, so `costcentre`, `visitors` and `setupby`
  // get 15 to 17. Spreading into a new array leaves the shared lists untouched.
  return [...codes, ...custom].map((fguid, index) => ({
    fguid,
    visible: true,
    displayorder: index + 1,
  }))
}

/** The organisation's custom reservation fields. */
export const reservationFields = [
  {
    id: 21,
    code: 'costcentre',
    fieldname: 'costcentre',
    name: 'Cost centre',
    hint: 'Who pays for catering and cars',
    datatype: FIELD_DATATYPES.LIST,
    source: [
      { id: 1, text: 'Design' },
      { id: 2, text: 'Finance' },
      { id: 3, text: 'Research' },
      { id: 4, text: 'Facilities' },
    ],
    forms: [2],
  },
  {
    id: 22,
    code: 'visitors',
    fieldname: 'visitors',
    name: 'Visitors',
    hint: 'People who need a badge at the reception',
    datatype: FIELD_DATATYPES.SLIDER,
    range: { min: 0, max: 50 },
    forms: [2],
  },
  {
    id: 24,
    code: 'setupby',
    fieldname: 'setupby',
    name: 'Room ready by',
    hint: 'When your own equipment arrives',
    datatype: FIELD_DATATYPES.DATETIME,
    forms: [2],
  },
  {
    id: 23,
    code: 'numberplate',
    fieldname: 'numberplate',
    name: 'Number plate',
    hint: 'So that the barrier opens',
    datatype: FIELD_DATATYPES.TEXT,
    forms: [3],
  },
].map((field) => ({
  range: { min: 0, max: 0 },
  source: [],
  ...field,
  groups: [],
  categories: [],
  locations: [],
  services: [],
  showWhenNoForm: false,
  enabled: true,
}))

/** Colours that reservations are marked with. */
export const categories = [
  { id: 1, name: 'Workshop', color: '#7C5CD6', foreColor: '#FFFFFF', selectable: true },
  { id: 2, name: 'Guests', color: '#DBA032', foreColor: '#323642', selectable: true },
  { id: 3, name: 'Confidential', color: '#C8452F', foreColor: '#FFFFFF', selectable: true },
  { id: 4, name: 'Maintenance', color: '#6B7888', foreColor: '#FFFFFF', selectable: false },
]
