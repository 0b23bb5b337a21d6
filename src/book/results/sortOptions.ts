export const SortOptionsEnum = {
  DEFAULT: 'DEFAULT',
  CAPACITY: 'CAPACITY',
  ASC: 'ASC',
  DESC: 'DESC',
} as const

/** How a search can sort places; the two numbers are what its request carries. */
export const SortOptions = [
  {
    id: SortOptionsEnum.DEFAULT,
    nameKey: 'outlookui.sort.default',
    sortOrder: 'default',
    orderId: 0,
    sortDirection: 'asc',
    directionId: 0,
    descriptionKey: 'outlookui.sort.default-description',
  },
  {
    id: SortOptionsEnum.CAPACITY,
    nameKey: 'outlookui.sort.capacity',
    sortOrder: 'capacity',
    orderId: 1,
    sortDirection: 'asc',
    directionId: 0,
    descriptionKey: 'outlookui.sort.capacity-description',
  },
  {
    id: SortOptionsEnum.ASC,
    nameKey: 'outlookui.sort.name-asc',
    sortOrder: 'name',
    orderId: 2,
    sortDirection: 'asc',
    directionId: 0,
    descriptionKey: 'outlookui.sort.name-description-asc',
  },
  {
    id: SortOptionsEnum.DESC,
    nameKey: 'outlookui.sort.name-desc',
    sortOrder: 'name',
    orderId: 2,
    sortDirection: 'desc',
    directionId: 1,
    descriptionKey: 'outlookui.sort.name-description-desc',
  },
] as const
