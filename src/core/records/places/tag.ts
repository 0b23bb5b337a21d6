/** A label that the search puts on places, such as "usually free". */
export interface Tag {
  tagid: string
  name?: string
  icon?: string
  /** The background: "#RRGGBB" or a linear gradient. */
  color?: string
  /** "#RRGGBB"; without it the text is black or white, whichever can be read. */
  textcolor?: string
}
