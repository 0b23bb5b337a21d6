/** A kind of place or thing that can be booked, such as a desk or a car. */
export interface ResourceType {
  id: number
  name: string
  visible: boolean
  resourcetypecategory?: string
}
