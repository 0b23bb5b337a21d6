/** The fields that every list entry has. */
export interface ListedEntry {
  id: number
  name?: string
}

/** The entries whose name contains the text, ignoring case. */
export function namedLike<Entry extends ListedEntry>(entries: readonly Entry[], text: string) {
  const wanted = text.toLowerCase()
  return wanted ? entries.filter(({ name = '' }) => name.toLowerCase().includes(wanted)) : entries
}
