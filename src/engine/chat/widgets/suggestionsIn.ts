import { entriesIn } from './entriesIn'

/** A place, person or group that an option's script suggests. */
export interface Suggestion {
  id: number
  /** Weight: the higher, the better. */
  w: number
  reason?: string
}

/** Scripts may return anything, including ids as strings. */
export function suggestionsIn(data: unknown): Suggestion[] {
  return entriesIn<Partial<Suggestion>>(data).map(({ id, w, reason }) => ({
    id: Number(id),
    w: Number(w) || 0,
    reason,
  }))
}
