/*
 * Holds the tables that define which attributes a place can have and which kinds of places exist.
 * A field combines a key, a datatype and, where needed, a range or a list of choices; forms and
 * groups limit where it is offered and who may see it. The numbers in EQUIPMENT and RESOURCE are
 * shared with other modules, so filters, records and drawings refer to the same values.
 */
import { FIELD_DATATYPES } from '@/core/codes'
import { SEARCH_FILTER_KEYS } from '@/core/formCodes'
import { ADMINISTRATORS } from '../people/people'

/** A place attribute defined by administrators, for display and for search filters. */
export interface PlaceField {
  /**
   * Must be unique, since values are sent with this id as their key; it needn't follow the order
   * of the list.
   */
  id: number
  fieldname: string
  /**
   * Set apart from fieldname, because the two can differ: field 2 is named 'locationfilter' but
   * takes its code from LOCATION_DRILLDOWN_CODE.
   */
  code: string
  name: string
  datatype: number
  hint?: string
  /**
   * The limits of a slider, as for the seats.
   */
  range?: { min: number; max: number }
  /**
   * The choices of a field. For a bitwise field their ids are bits that can be added up; for a
   * list they are plain numbers.
   */
  source?: { id: number; text: string }[]
  /** The booking forms whose search offers this field. */
  forms: number[]
  /** The user groups that may see it; everybody when there are none. */
  groups?: number[]
}

/**
 * Each value is a separate bit, so one number can hold any combination: standing and docking give
 * 1 + 4 = 5. A further item needs the next power of two, 16.
 */
export const EQUIPMENT = { standing: 1, screens: 2, docking: 4, quiet: 8 } as const

/**
 * The ids 13, 14 and 15 stand among lower ones, so take a new id from the highest in use, not from
 * the last entry.
 */
export const placeFields: PlaceField[] = [
  {
    id: 1,
    fieldname: SEARCH_FILTER_KEYS.RESOURCE_TYPES,
    code: SEARCH_FILTER_KEYS.RESOURCE_TYPES_CODE,
    name: 'Kind of place',
    datatype: FIELD_DATATYPES.RESOURCE_TYPE,
    forms: [],
  },
  {
    id: 2,
    fieldname: 'locationfilter',
    code: SEARCH_FILTER_KEYS.LOCATION_DRILLDOWN_CODE,
    name: 'Where',
    datatype: FIELD_DATATYPES.LOCATION_DRILLDOWN,
    forms: [],
  },
  {
    id: 3,
    fieldname: SEARCH_FILTER_KEYS.SEATING_CAPACITY,
    code: SEARCH_FILTER_KEYS.SEATING_CAPACITY,
    name: 'Seats',
    datatype: FIELD_DATATYPES.SLIDER,
    range: { min: 0, max: 60 },
    forms: [2],
  },
  {
    id: 4,
    fieldname: SEARCH_FILTER_KEYS.VIDEO_CONFERENCING,
    code: SEARCH_FILTER_KEYS.VIDEO_CONFERENCING,
    name: 'Video calls',
    datatype: FIELD_DATATYPES.CHECKBOX,
    forms: [2],
  },
  {
    id: 5,
    fieldname: SEARCH_FILTER_KEYS.PROJECTOR,
    code: SEARCH_FILTER_KEYS.PROJECTOR,
    name: 'Projector',
    datatype: FIELD_DATATYPES.CHECKBOX,
    forms: [2],
  },
  {
    id: 6,
    fieldname: SEARCH_FILTER_KEYS.REFRESHMENTS,
    code: SEARCH_FILTER_KEYS.REFRESHMENTS,
    name: 'Catering',
    datatype: FIELD_DATATYPES.CHECKBOX,
    forms: [2],
  },
  {
    id: 13,
    fieldname: 'layout',
    code: 'layout',
    name: 'Seating',
    datatype: FIELD_DATATYPES.LIST,
    source: [
      { id: 1, text: 'Round a table' },
      { id: 2, text: 'In a U' },
      { id: 3, text: 'In rows' },
    ],
    forms: [2],
  },
  {
    id: 14,
    fieldname: 'refurbished',
    code: 'refurbished',
    name: 'Refurbished',
    datatype: FIELD_DATATYPES.DATE,
    forms: [2],
  },
  {
    id: 7,
    fieldname: 'equipment',
    code: 'equipment',
    name: 'Equipment',
    datatype: FIELD_DATATYPES.BITWISE,
    source: [
      { id: EQUIPMENT.standing, text: 'Standing desk' },
      { id: EQUIPMENT.screens, text: 'Two screens' },
      { id: EQUIPMENT.docking, text: 'Docking station' },
      { id: EQUIPMENT.quiet, text: 'Quiet surroundings' },
    ],
    forms: [1],
  },
  {
    id: 8,
    fieldname: 'charger',
    code: 'charger',
    name: 'Charger for electric cars',
    datatype: FIELD_DATATYPES.CHECKBOX,
    forms: [3],
  },
  {
    id: 9,
    fieldname: 'about',
    code: 'about',
    name: 'Good to know',
    datatype: FIELD_DATATYPES.MEMO,
    forms: [],
  },
  {
    id: 15,
    fieldname: 'caretaker',
    code: 'caretaker',
    name: 'Caretaker',
    datatype: FIELD_DATATYPES.TEXT,
    forms: [],
    groups: [ADMINISTRATORS],
  },
  {
    id: 10,
    fieldname: 'locationImages',
    code: 'locationImages',
    name: 'Pictures',
    datatype: FIELD_DATATYPES.IMAGES,
    forms: [],
  },
  {
    id: 11,
    fieldname: 'locationHidden',
    code: 'locationHidden',
    name: 'Hidden',
    datatype: FIELD_DATATYPES.CHECKBOX,
    forms: [],
  },
  {
    id: 12,
    fieldname: SEARCH_FILTER_KEYS.COMBINED_LINK_CODE,
    code: SEARCH_FILTER_KEYS.COMBINED_LINK_CODE,
    name: 'Joined rooms',
    datatype: FIELD_DATATYPES.LOCATION_DRILLDOWN,
    forms: [],
  },
]

/**
 * Places list these numbers in resourcetypes, and resourceTypes below names them, so a new kind
 * needs an entry in both.
 */
export const RESOURCE = {
  meetingRoom: 1,
  desk: 2,
  parking: 3,
  vehicle: 4,
  office: 5,
  combinedRoom: 6,
  facility: 7,
} as const

/**
 * Meeting rooms and combined rooms share the category 'meeting-room', so only the id tells them
 * apart. The closing map marks all types as visible.
 */
export const resourceTypes = [
  { id: RESOURCE.meetingRoom, name: 'Meeting room', resourcetypecategory: 'meeting-room' },
  { id: RESOURCE.desk, name: 'Desk', resourcetypecategory: 'desk' },
  { id: RESOURCE.parking, name: 'Parking bay', resourcetypecategory: 'parking-bay' },
  { id: RESOURCE.vehicle, name: 'Vehicle', resourcetypecategory: 'vehicle' },
  { id: RESOURCE.office, name: 'Office', resourcetypecategory: 'office' },
  { id: RESOURCE.combinedRoom, name: 'Combined room', resourcetypecategory: 'meeting-room' },
  { id: RESOURCE.facility, name: 'Facility', resourcetypecategory: 'facility' },
].map((type) => ({ ...type, visible: true }))
