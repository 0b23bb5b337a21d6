import type { LocationRecord } from '@/core/records/places/location'
import type { LocationResultRow } from '@/core/records/places/locationSearch'

/** The slot props of a place card. */
export interface CardPlace extends LocationResultRow {
  isUnavailable: boolean
  /** It is the current place on the map beside the list. */
  isCurrent?: boolean
  /** With the map beside the list, pressing a card shows its place there. */
  look?: (location: LocationRecord) => void
}
