import { FILTERS_SLIDE_UP } from '@/place-filters/filtersSlideUp'

/** The panels of the book page, by their names on the stack of `slide-up-navigator`. */
export const BOOK_PANELS = {
  filters: FILTERS_SLIDE_UP,
  sort: 'SORT_SLIDE_UP',
  automaticFilters: 'CALCULATED_FILTERS_HINT',
  unavailable: 'UNAVAILABLE_LOCATIONS_SLIDE_UP',
  date: 'SELECT_DATE_SLIDE_UP',
  times: 'SELECT_TIME_AND_DATE_SLIDE_UP',
  workPeriods: 'SELECT_WORK_PERIOD_SLIDE_UP',
  people: 'SELECT_ATTENDEE_AND_CAPACITY_SLIDE_UP',
} as const
