/** Names the ends of a reservation's time, and which part of them was edited. */
export const FIELD_TYPE = {
  startDate: 'START_DATE',
  startTime: 'START_TIME',
  endDate: 'END_DATE',
  endTime: 'END_TIME',
} as const

export type FieldType = (typeof FIELD_TYPE)[keyof typeof FIELD_TYPE]
