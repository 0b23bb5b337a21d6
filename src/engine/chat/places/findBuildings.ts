import { getBuildings } from '@/core/endpoints/buildings'

const ITEMS_PER_PAGE = 10

export interface FoundBuildings {
  ids: number[]
  /** How many there are in all. */
  total: number
  /** Where the next page begins; none after the last one. */
  next?: number
}

/** Buildings by their name or address, a page at a time after those that were found before. */
export async function findBuildings(
  text: string,
  former: FoundBuildings = { ids: [], total: Infinity },
): Promise<FoundBuildings> {
  const { next: pageOffset = 0 } = former
  const answer = await getBuildings({
    search: { values: [`%${text}%`], fields: ['name', 'address'] },
    fields: ['locationid'],
    pageCount: ITEMS_PER_PAGE,
    pageOffset,
    withcount: !pageOffset,
  })
  const rows = answer?.view ?? []
  const total = pageOffset ? former.total : (answer?.rowcount ?? Infinity)
  const next = pageOffset + ITEMS_PER_PAGE
  return {
    ids: [...new Set([...former.ids, ...rows.map(({ locationid }) => locationid)])],
    total,
    next: rows.length === ITEMS_PER_PAGE && next < total ? next : undefined,
  }
}
