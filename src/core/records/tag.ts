/** A mark that the search puts on places, such as "usually free". */
export interface Tag {
  tagid: string
  name?: string
  icon?: string
}
