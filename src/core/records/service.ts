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
  multiselection?: boolean
  multiselectionoptions?: boolean
  unitcostoverride?: number | null
  currencyidoverride?: number | null
  unitcostoverrideoptions?: boolean
  images?: { thumbnail: string; image: string }[]
  options?: ServiceItemOption[]
}

export interface ServiceItemOption {
  serviceitemoptionid: number
  name: string
  unitcost: number
  currencyid: number
  quantityallowed?: boolean
}

export interface Currency {
  currencyid: number
  symbol: string
}
