/** The server's codes in records, and the codes that the whole application shares. */

export * from './firstCodes'

type ValueOf<T> = T[keyof T]

/** What a custom field holds. */
export const FIELD_DATATYPES = {
  DATE: 1,
  NUMBER: 2,
  CHECKBOX: 3,
  TEXT: 4,
  SLIDER: 5,
  DATETIME: 6,
  MEMO: 7,
  TIME: 8,
  RESOURCE_TYPE: 9,
  LOCATION_DRILLDOWN: 10,
  LIST: 11,
  CATEGORIES: 12,
  IMAGE: 13,
  FILE: 14,
  IMAGES: 15,
  FILES: 16,
  BITWISE: 17,
  PASSWORD: 18,
  SINGLE_LOCATION: 19,
  USERS: 20,
  LABEL: 21,
  PUBLIC_USERS: 22,
} as const
export type FieldDatatype = ValueOf<typeof FIELD_DATATYPES>

export const LOCATION_TYPES = { LOCATION: 1, GROUP: 2 } as const
export type LocationType = ValueOf<typeof LOCATION_TYPES>

/** What kind of group a location group is. */
export const LOCATION_CATEGORIES = { BUILDING: 1, FLOOR: 2, ZONE: 3 } as const
export type LocationCategory = ValueOf<typeof LOCATION_CATEGORIES>

export const ATTENDEE_TYPE = { HOST: 1, REQUIRED: 2, OPTIONAL: 3 } as const
export type AttendeeType = ValueOf<typeof ATTENDEE_TYPE>

export const ATTENDEE_RESPONSE_TYPE = {
  NONE: 0,
  ACCEPTED: 1,
  DECLINED: 2,
  PROPOSAL: 3,
  DELETED: 4,
  CONFIRMED: 5,
} as const
export type AttendeeResponseType = ValueOf<typeof ATTENDEE_RESPONSE_TYPE>

/** How an attendee takes part; older reservations don't say. */
export const ATTENDEE_LOCATION = { LEGACY: 0, PHYSICAL: 1, REMOTE: 2 } as const
export type AttendeeLocation = ValueOf<typeof ATTENDEE_LOCATION>

export const ATTENDEE_SPECIFIED_LOCATION = { UNSPECIFIED: 0, SPECIFIED: 1 } as const

export const RECURRENCE_TYPES = {
  NONE: 0,
  DAILY: 1,
  WEEKLY: 2,
  MONTHLY: 3,
  YEARLY: 4,
  /** One changed occurrence of a series. */
  OCCURRENCE: 5,
} as const
export type RecurrenceType = ValueOf<typeof RECURRENCE_TYPES>

/** The first or the second way of stating the day of a month or year. */
export const RECURRENCE_PATTERNS = { NOTSET: 0, OPTION1: 1, OPTION2: 2 } as const
export type RecurrencePattern = ValueOf<typeof RECURRENCE_PATTERNS>

export const RECURRENCE_RANGES = { NO_END: 0, END_AFTER: 1, END_BY: 2 } as const
export type RecurrenceRange = ValueOf<typeof RECURRENCE_RANGES>

/** The event that triggers an administrator's rule. */
export const RULE_TYPES = { SAVE: 1, INLINE: 2, DELETE: 3, CHECKIN: 4, DISPLAY: 5 } as const
export type RuleType = ValueOf<typeof RULE_TYPES>

export const USER_STATUS = { UNKNOWN: 0, IN_OFFICE: 1, AT_HOME: 2, NOT_WORKING: 3 } as const
export type UserStatus = ValueOf<typeof USER_STATUS>

export const EXCHANGE_AVAILABILITY_STATUS = { AVAILABLE: 1, BUSY: 2, UNKNOWN: 3 } as const
export type ExchangeAvailabilityStatus = ValueOf<typeof EXCHANGE_AVAILABILITY_STATUS>

export const PRIVACY_LEVELS = { ME_ONLY: 1, FRIENDS: 2, INTERNAL: 3, PUBLIC: 4 } as const
export type PrivacyLevel = ValueOf<typeof PRIVACY_LEVELS>

/** The server's empty date, for example the occurrence date of a whole series. */
export const MIN_DATE = '0001-01-01T00:00:00.000Z'

/** Bits: a reservation's type is the sum of those that apply. */
export const RESERVATION_TYPE_FLAGS = {
  UNKNOWN: 0,
  RESERVATION: 1,
  UNCONFIRMED: 2,
  OPEN: 4,
  REQUIRES_ATTENDANCE_CONFIRMATION: 8,
  PERMANENT: 16,
  VX3MEET: 32,
  EXTERNAL: 64,
} as const

/** The main action offered on a reservation. */
export const CTA_TYPES = {
  ENROL: 'ENROL',
  ACCEPT: 'ACCEPT',
  CHECK_IN: 'CHECK_IN',
  CONFIRM_ATTENDANCE: 'CONFIRM_ATTENDANCE',
  EDIT: 'EDIT',
  JOIN_ONLINE_MEETING: 'JOIN_ONLINE_MEETING',
  ATTENDANCE: 'ATTENDANCE',
  CLOSE: 'CLOSE',
  VIEW: 'VIEW',
} as const
export type CtaType = ValueOf<typeof CTA_TYPES>

/** State names of a reservation card, which administrators' card scripts read. */
export const RESERVATION_STATUS_TYPES = {
  DEFAULT: 'default',
  TENTATIVE: 'tentative',
  CHECK_IN: 'check-in',
  IN_USE: 'in-use',
  USED: 'used',
  TERMINATED: 'terminated',
  EXTERNAL: 'external',
  PERMANENT: 'permanent',
  ENDED: 'ended',
} as const
export type ReservationStatusType = ValueOf<typeof RESERVATION_STATUS_TYPES>

/** How much of a node's branch is chosen in the location tree selector. */
export const LOCATION_SELECTION = { FULL: 'full', PARTIAL: 'partial', NONE: 'none' } as const
export type LocationSelection = ValueOf<typeof LOCATION_SELECTION>

/** What a suggested location shares with the wanted one. */
export const NEAR_LOCATION_TYPES = {
  ZONE: 'zone',
  FLOOR: 'floor',
  BUILDING: 'building',
  LOCATION: 'location',
} as const
export type NearLocationType = ValueOf<typeof NEAR_LOCATION_TYPES>

/** Categories of resource types that people book for themselves. */
export const PERSONAL_RESOURCE_CATEGORIES = {
  DESK: 'desk',
  OFFICE: 'office',
  PARKING_BAY: 'parking-bay',
} as const

/** The two lists of the find-a-colleague panel. */
export const FAC_LIST_NAMES = { FAVORITES: 'favorites', FIND_NEAR: 'find-near' } as const

/** How a usage-tracking session names this application. */
export const APP_ID = 'web-kq'

/** The one theme that theme lists never offer. */
export const HIDDEN_THEME_ID = 'dfff3ebb-5bec-4442-9790-d2cfb4f1d82d'

/** The category of a new collaboration group. */
export const DEFAULT_GROUP_CATEGORY_ID = '69EB5977-EFC0-4392-A86D-A066FCC2E9A3'
