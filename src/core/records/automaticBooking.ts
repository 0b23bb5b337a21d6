/** Types for automatic desk booking: the user's preferences and the server's planning messages. */

/** The user's preference for a location and everything below it. */
export const LOCATION_PREFERENCE = { ALLOW: 0, PREFER: 1, IGNORE: 2 } as const
export type LocationPreference = (typeof LOCATION_PREFERENCE)[keyof typeof LOCATION_PREFERENCE]

/** How often people are reminded to look through their preferences. */
export const REVIEW_FREQUENCY = { WEEKLY: 1, MONTHLY: 2, QUARTERLY: 3 } as const

export interface Interest {
  /** Its bit in the mask. */
  id: number
  name: string
}

export interface PreferredColleague {
  /** The colleague's user id. */
  resourceid: number
}

export interface WorkSchedule {
  /** Weekday bit mask, starting at Sunday. */
  days?: number
  /** Instants, as texts or in milliseconds. */
  startofday?: string | number
  endofday?: string | number
  workfromhome?: boolean
}

export interface StoredLocationPreference {
  locationid: number
  type: number
}

export interface WorkPreferences {
  availableinterests?: Interest[] | null
  /** The sum of the chosen interests' ids. */
  userinterests?: number | null
  userworkschedule?: WorkSchedule | null
  /** Days away, as timestamps in milliseconds. */
  userunavailability?: number[] | null
  usercolleagues?: PreferredColleague[] | null
  locationpreferences?: StoredLocationPreference[] | null
}

export interface ReviewSchedule {
  recur?: number
  shouldemail?: boolean
  lastupdated?: string
}

export interface WorkPreferencesSave {
  colleaguepreferences?: PreferredColleague[] | null
  holidays?: number[]
  interestpreferences?: number | null
  locationpreferences?: StoredLocationPreference[] | null
  reviewschedule?: ReviewSchedule
  workschedule?: WorkSchedule
}

export interface LocationPreferenceNode {
  /** 0 or negative for headings, which aren't places. */
  locationId: number
  /** Its name. */
  address: string
  type?: number | null
  hasChildren?: boolean
  children?: LocationPreferenceNode[] | null
  /** Set when a search matches one of its descendants. */
  isExpanded?: boolean
}

export interface UserAutobookSettings {
  /** Desks were booked for this person before. */
  hasexistingreservations?: boolean
  /** 1 or 2 while there is a plan to look at. */
  autobookstatus?: number
  /** Weeks. */
  minreservationperiod?: number
  /** The last day that can be booked. */
  reservationhorizon?: string
  /** Empty for those who never saved their preferences. */
  prefslastupdated?: ReviewSchedule | null
  userPrefReview?: number
}

/** A day of the week in the office. */
export interface UserWorkPeriod {
  /** 1 Sunday to 7 Saturday. */
  dayofweek?: number
  formworkperiodid?: number
  /** Minutes after midnight, for custom hours. */
  startsat?: number
  endsat?: number
  /** 1 morning, 2 afternoon, 3 all day, 4 and 5 the shifts, 0 custom hours. */
  type?: number
  /** Yes, no, or null for either. */
  selected?: boolean | null
}

/** A message that the server sends while it plans desks. */
export type AutobookFeedback =
  | {
      /** The plan for a day: each entry is a place where one could sit. */
      type: 1
      state?: string
      data?: DayEntry[] | null
    }
  | { type: 2; state?: string; data?: AffinityEntry[] | null }

export interface DayEntry {
  /** The day. */
  d: string
  /** A location. */
  id: number
  /** Weight; the entry with the highest is the chosen one. */
  w: number
  /** A remark on that day. */
  r?: string
}

export interface AffinityEntry {
  id: number
  /** Its name. */
  n: string
  /** Why it suits the person. */
  r?: string
  w: number
}
