export type Objection = 'warns' | 'refuses'

/** How places look at which administrators' rules object, the same in every theme. */
export const objectionColours: Record<Objection, { fill: string; line: string }> = {
  refuses: { fill: '#D5212966', line: '#D5212988' },
  warns: { fill: '#fec02f66', line: '#f79c30' },
}
