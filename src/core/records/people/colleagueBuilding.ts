/** The favourite colleagues who are in a building on a day. */
export interface ColleagueBuilding {
  locationid: number
  count: number
  users: number[]
  groups: {
    collabgroupid: number
    count: number
    /** Only when members were asked for. */
    users?: number[]
  }[]
}
