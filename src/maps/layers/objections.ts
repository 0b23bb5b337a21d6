export type Objection = 'warns' | 'refuses'

/** The colours of places that administrators' rules object to, the same in every theme. */
export const objectionColours: Record<Objection, { fill: string; line: string }> = {
  refuses: { fill: '#D5212966', line: '#D5212988' },
  warns: { fill: '#fec02f66', line: '#f79c30' },
}
