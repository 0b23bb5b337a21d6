/** Where a place lies on the picture, in its pixels: a polygon or a point. */
export interface FloorPlanItem {
  locationid: number
  /** "x1,y1,x2,y2,…" */
  vectors?: string
  xcenter?: number
  ycenter?: number
}

export interface FloorPlan {
  items: FloorPlanItem[]
  /** The field "floorplanRawFile" holds the picture's address. */
  fields: { fieldname: string; value: string }[]
}
