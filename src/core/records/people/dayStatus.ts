import type { UserStatus } from '@/core/codes'

/** Where a person works on a day. */
export interface DayStatus {
  date: string
  /** More than one makes a mixed day. */
  status: UserStatus[]
  /** Set by the person rather than implied by reservations. */
  explicit: boolean
  buildingid?: number | null
  /** Only when asked for. */
  buildingids?: number[]
}

export interface StatusUpdate {
  date: string
  status?: UserStatus
  releasepermanentlocations?: boolean
  respondasremote?: boolean
  declineinvitations?: boolean
  releasedesks?: boolean
  buildingid: number | null
  /** Makes the response include each day's `buildingids`. */
  includebuildingids: true
}

/** The reservations and places that a status change would affect on that day. */
export interface StatusChangeOptions {
  permanentlocationstorelease?: unknown
  attendingreservations?: unknown
  hostingreservations?: unknown
  deskreservationsexist?: unknown
}
