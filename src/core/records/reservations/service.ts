/** Something that can be ordered with a reservation, such as coffee or a video conference. */
export interface Service {
  id: number
  name: string
  description?: string
  servicecode?: string
  servicetype: number
  /** The name of that type. */
  servicetypetext?: string
  /** Codes and names of its types. */
  servicetypes?: { Key: number; Value: string }[]
  groups?: number[]
  treatasorder?: boolean
  specifictimesallowed?: boolean
  locations?: number[]
  categories?: number[]
  /** Minutes. */
  preparationTime?: number
  cleanupTime?: number
  leadTime?: number
  cleanupLead?: number
  parentservicetype?: number
  itemCategories?: ServiceItemCategory[]
  items?: ServiceItem[]
}

export interface ServiceItemCategory {
  servicecategoryid: number
  parentid?: number | null
  name: string
}

export interface ServiceItem {
  serviceid: number
  servicecategoryid: number
  serviceitemid: number
  name: string
  description?: string
  enabled: boolean
  /** The number in the selection rule. */
  multiselection?: number
  /** One of `SELECTION_RULES`. */
  multiselectionoptions?: number
  /** What the item costs by its own, in `currencyidoverride`; `COST_OPTIONS` tells how it counts. */
  unitcostoverride?: number | null
  currencyidoverride?: number | null
  unitcostoverrideoptions?: number
  images?: { thumbnail: string; image: string }[]
  options?: ServiceItemOption[]
}

export interface ServiceItemOption {
  serviceitemoptionid: number
  name: string
  unitcost: number
  currencyid: number
  /** The most that one order can have. */
  quantityallowed?: number
}

/** How many units of an item go together. */
export const SELECTION_RULES = { AT_LEAST: 1, EXACTLY: 2, AT_MOST: 3, SERVINGS: 4 } as const

/** Whether an item costs what its options cost, or has a price of its own. */
export const COST_OPTIONS = { OPTION: 0, MINIMUM: 1, VALUE: 2, MAXIMUM: 3, NO_PRICE: 4 } as const

/** From where the delivery time of an order is counted. */
export const DELIVERY_LINKS = { AFTER_START: 1, FIXED: 2, BEFORE_END: 3 } as const

export interface Currency {
  currencyid: number
  symbol: string
}
