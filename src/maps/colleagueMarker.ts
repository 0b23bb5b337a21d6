/** Who sits at a place, drawn as one face or as the number of people. */
export interface ColleagueMarker {
  locationid: number
  /** Unset when there are several people. */
  userid?: number
  /** Shown as initials where there is no picture. */
  name?: string
  /** The address of a picture. */
  profilepic?: string
  /** How many there are, when more than one. */
  count?: number
  /** Ringed, so that people find themselves. */
  isYou?: boolean
}
