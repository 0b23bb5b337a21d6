/** Codes of booking forms and search filters. */

/** The built-in fields of a booking form. */
export const FORM_FIELD_CODES = {
  CATEGORIES: 'categories',
  PREP_CLEANUP: 'prepandcleanup',
  RECURRING: 'recurring',
  HOSTS: 'hosts',
  ATTENDEES: 'attendees',
  SERVICES: 'services',
  SUBJECT: 'subject',
  TIME: 'time',
  PRIVACY: 'privacy',
  SHOWTIMEASFREE: 'showtimeasfree',
  NOTES: 'notes',
  ANYONE_CAN_ENROL: 'anyone-can-enrol',
  CONFIRM_ATTENDANCE: 'confirm-attendance',
  LOCATION: 'location',
} as const

export const SEARCH_FILTER_KEYS = {
  /** The form id used when no form applies. */
  DEFAULT_FORM_ID: 0,
  LOCATION_DRILLDOWN_CODE: 'location-filter',
  RESOURCE_TYPES: 'resourcetypefilter',
  RESOURCE_TYPES_CODE: 'resource-type-filter',
  COMBINED_LINK_CODE: 'combinedLink',
  SEATING_CAPACITY: 'seatingCapacity',
  VIDEO_CONFERENCING: 'videoConferencing',
  PROJECTOR: 'projector',
  REFRESHMENTS: 'refreshments',
} as const

/** Form ids with a meaning of their own. */
export const FORM_SELECTION = {
  /** No form fits the chosen resource types or locations. */
  NO_FORM: 0,
  /** A form merged from the forms of several locations. */
  MULTIPLE: -1,
} as const

/** Ids of a location's own working hours among its settings. */
export const WORKING_TIME_SETTING_KEYS = {
  START_OF_DAY: 'StartOfDay',
  END_OF_DAY: 'EndOfDay',
  WORKING_DAYS: 'WorkingDays',
  TIMEZONE: 'TimeZone',
} as const
