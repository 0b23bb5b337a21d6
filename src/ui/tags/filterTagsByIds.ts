import type { Tag } from '@/core/records/places/tag'

/** The tags with these ids, without duplicates, in the order of `allTags`. `ids` may be nested. */
export function filterTagsByIds(allTags: Tag[] | null, ids: (string | string[])[] = []) {
  const wanted = new Set(ids.flat())
  return (allTags ?? []).filter(({ tagid }) => wanted.has(tagid))
}
