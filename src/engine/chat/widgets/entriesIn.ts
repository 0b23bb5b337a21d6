/**
 * The list that an option's script has returned, or `[]` for anything else. Scripts may leave gaps in
 * it: `map` gives one for each entry that they skip.
 */
export function entriesIn<Entry>(data: unknown): Entry[] {
  return Array.isArray(data) ? data.filter((entry) => entry != null) : []
}
