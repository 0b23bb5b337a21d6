import type { Tag } from '@/core/records/places/tag'

/** The tags of some ids, each once, in the order of all tags. The ids may come in lists. */
export function filterTagsByIds(allTags: Tag[] | null, ids: (string | string[])[] = []) {
  const wanted = new Set(ids.flat())
  return (allTags ?? []).filter(({ tagid }) => wanted.has(tagid))
}
