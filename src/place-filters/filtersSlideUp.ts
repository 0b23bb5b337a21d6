/** The name of the filters' panel on the stack of `slide-up-navigator`. */
export const FILTERS_SLIDE_UP = 'FILTER_SLIDE_UP'
