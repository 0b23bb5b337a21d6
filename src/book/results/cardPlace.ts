import type { LocationRecord } from '@/core/records/places/location'
import type { LocationResultRow } from '@/core/records/places/locationSearch'

/** What a card is told of its place. */
export interface CardPlace extends LocationResultRow {
  isUnavailable: boolean
  /** It is looked at on the map beside the list. */
  isCurrent?: boolean
  /** With the map beside the list, pressing a card shows its place there. */
  look?: (location: LocationRecord) => void
}
