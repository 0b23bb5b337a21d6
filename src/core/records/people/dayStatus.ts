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
  /** The new records come with their buildings. */
  includebuildingids: true
}

/** What a change of status would touch on that day. */
export interface StatusChangeOptions {
  permanentlocationstorelease?: unknown
  attendingreservations?: unknown
  hostingreservations?: unknown
  deskreservationsexist?: unknown
}
