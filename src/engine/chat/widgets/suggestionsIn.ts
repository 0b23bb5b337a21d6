/** What the code of an option proposes: a place, a person or a group. */
export interface Suggestion {
  id: number
  /** The higher, the better. */
  w: number
  /** Why it is proposed. */
  reason?: string
}

/** Code may answer anything, and ids as text. */
export function suggestionsIn(data: unknown): Suggestion[] {
  const list = Array.isArray(data) ? (data as Partial<Suggestion>[]) : []
  return list.map(({ id, w, reason }) => ({ id: Number(id), w: Number(w) || 0, reason }))
}
