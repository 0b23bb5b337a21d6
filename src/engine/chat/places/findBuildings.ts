import { getBuildings } from '@/core/endpoints/buildings'

const ITEMS_PER_PAGE = 10

export interface FoundBuildings {
  ids: number[]
  total: number
  /** The offset of the next page; undefined after the last one. */
  next?: number
}

/** Searches buildings by name or address, and appends the next page to `former`. */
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
