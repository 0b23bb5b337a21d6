/** Where a colleague has booked in the period that was asked for. */
export interface FoundColleague {
  userid: number
  /** The asked groups through which the colleague was found. */
  collabgroupids: number[]
  /** Empty when the colleague has booked nothing. */
  reservations: {
    reservationid: string
    locations: number[]
    startdate: string
    enddate: string
  }[]
}
