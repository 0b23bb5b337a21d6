/** A category of reservations. */
export interface Category {
  id: number
  name: string
  selectable: boolean
  color?: string
  foreColor?: string
}
