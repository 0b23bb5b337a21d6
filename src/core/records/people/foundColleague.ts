/** Where a colleague has booked in the period that was asked for. */
export interface FoundColleague<D = Date> {
  userid: number
  /** The requested groups through which the colleague was found. */
  collabgroupids: number[]
  /** Empty when the colleague has booked nothing. */
  reservations: ColleagueReservation<D>[]
}

export interface ColleagueReservation<D = Date> {
  reservationid: string
  /** `MIN_DATE` as an instant if the server sends none. */
  occurrencedate: D
  subject?: string
  locations: number[]
  startdate: D
  enddate: D
}
