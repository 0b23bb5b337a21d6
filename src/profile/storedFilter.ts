/** The search filter of a booking form, as a person's preferences keep it. */
export interface StoredFilter {
  resourcetypefilter?: (number | string)[]
  /** Numbers, or texts for groups made from addresses. */
  locationfilter?: (number | string)[]
  /** One entry for each further filter field, by its name. */
  [fieldname: string]: unknown
}
