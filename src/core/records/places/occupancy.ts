/** The colours of a range of occupancy. */
export interface OccupancyBand {
  /** Where the band begins, in per cent: 0, 20, 40, 60 or 80. */
  range: number
  bg_colour: string
  on_colour: string
  off_colour: string
  txt_colour: string
  message: string
}

/** A row of the search for buildings. */
export interface Building {
  locationid: number
  /** Only when the search asked for it. */
  name?: string
}

export interface BuildingOccupancy {
  locationid: number
  occupancies: {
    /** Per cent. */
    buildingoccupancy: number
  }[]
}
