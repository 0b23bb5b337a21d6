/** Names the field of the search and reservation headers that was edited. */
export const FIELD_TYPE = {
  searchDate: 'SEARCH_DATE',
  startDate: 'START_DATE',
  startTime: 'START_TIME',
  endDate: 'END_DATE',
  endTime: 'END_TIME',
  attendeesAndCapacity: 'ATTENDEES_AND_CAPACITY',
} as const

export type FieldType = (typeof FIELD_TYPE)[keyof typeof FIELD_TYPE]

/** The panels in which those headers let choose. */
export const SLIDE_NAME = {
  dateSlide: 'SELECT_DATE_SLIDE',
  timeAndDateSlide: 'SELECT_TIME_AND_DATE_SLIDE',
  timeSlide: 'SELECT_TIME_SLIDE',
  attendeesAndCapacitySlide: 'SELECT_ATTENDEE_AND_CAPACITY_SLIDE',
  workPeriodSlide: 'WORK_PERIOD_SLIDE',
} as const
