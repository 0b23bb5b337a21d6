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
  /** The quantity for the rule in `multiselectionoptions`. */
  multiselection?: number
  /** One of `SELECTION_RULES`. */
  multiselectionoptions?: number
  /** The item's own price, in `currencyidoverride`; see `COST_OPTIONS` for how it applies. */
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
  /** The maximum quantity per order. */
  quantityallowed?: number
}

/** Rules for how many units of an item can be ordered. */
export const SELECTION_RULES = { AT_LEAST: 1, EXACTLY: 2, AT_MOST: 3, SERVINGS: 4 } as const

/** Whether an item costs what its options cost, or has a price of its own. */
export const COST_OPTIONS = { OPTION: 0, MINIMUM: 1, VALUE: 2, MAXIMUM: 3, NO_PRICE: 4 } as const

/** From where the delivery time of an order is counted. */
export const DELIVERY_LINKS = { AFTER_START: 1, FIXED: 2, BEFORE_END: 3 } as const

export interface Currency {
  currencyid: number
  symbol: string
}
