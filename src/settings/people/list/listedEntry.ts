/** What a list knows of each entry. */
export interface ListedEntry {
  id: number
  name?: string
}

/** Those whose name holds the text, in any letter case. */
export function namedLike<Entry extends ListedEntry>(entries: readonly Entry[], text: string) {
  const wanted = text.toLowerCase()
  return wanted ? entries.filter(({ name = '' }) => name.toLowerCase().includes(wanted)) : entries
}
