import type { LocationCategory, LocationType } from '@/core/codes'

/** One custom field of a location or group, with its value. */
export interface LocationField {
  id: number
  fieldname: string
  code?: string
  name?: string
  datatype: number
  value: unknown
  /** The choices of a list. */
  source?: { id: number; text: string }[] | null
  /** Ids of the user groups that may see the field; empty means everybody. */
  groups?: number[]
}

/** A location or group of locations as the server sends it, whole. */
export interface LocationRecord {
  id: number
  name: string
  locationtype?: LocationType
  category?: LocationCategory | 0 | null
  /** Ids of the groups above, the direct parent first. */
  pids?: number[]
  fields?: LocationField[]
  /** Field values by field id. */
  fieldsValues?: Record<string, unknown>
  /** The plan on which the location lies. */
  floorplanid?: number | null
  /** The plan is the group's own, not one of a group above. */
  directfloorplan?: boolean
  /** The number of a floor, 0 on the ground. */
  floor?: number | null
  displayorder?: number
  resourcetypes?: number[]
  preparationTime?: number
  cleanupTime?: number
  address?: string
  coords?: {
    lat?: number
    lng?: number
    address?: string
    /** Parts of the address by the names that map services give them. */
    components?: Record<string, string> | null
  }
  groups?: number[]
  settings?: LocationSetting[]
  /** The server's code of its zone; without one, that of the nearest group above counts. */
  timezone?: string | null
}

export interface LocationSetting {
  id: string
  value: string
}

/** An address in levels, the widest first. */
export interface CompoundAddress {
  /** The address as one text. */
  a?: string
  p1?: string
  p2?: string
  p3?: string
  p4?: string
  p5?: string
  p6?: string
  p7?: string
  p8?: string
  p9?: string
}

/** The short form in which the server sends all locations at once. */
export interface CompactLocationRow {
  id: number
  /** Name. */
  n: string
  t: LocationType
  /** Field values: an address, text, number, date or whatever else. */
  f?: { id: number; a?: string; t?: string; n?: number; d?: string; g?: unknown }[] | null
  /** Ids of the user groups that may use the location. */
  gid?: number[] | null
  co?: CompoundAddress[] | null
  /** Sort order. */
  o: number
  /** Preparation and clean-up, in minutes. */
  p?: number
  c?: number
  /** Resource types. */
  rt?: number[] | null
  /** Ids of the groups above, from the root down. */
  pid?: number[] | null
  s?: { n: string; v: string }[] | null
}

/** Where a location is. */
export interface LocationHierarchy {
  building?: LocationRecord
  floor?: LocationRecord
  zone?: LocationRecord
  /** The location itself, when it is no building, floor or zone. */
  otherPlaceMark?: LocationRecord
}
