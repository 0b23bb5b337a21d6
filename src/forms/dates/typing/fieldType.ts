/** Identifies the edited field: a reservation's start or end, date or time. */
export const FIELD_TYPE = {
  startDate: 'START_DATE',
  startTime: 'START_TIME',
  endDate: 'END_DATE',
  endTime: 'END_TIME',
} as const

export type FieldType = (typeof FIELD_TYPE)[keyof typeof FIELD_TYPE]
