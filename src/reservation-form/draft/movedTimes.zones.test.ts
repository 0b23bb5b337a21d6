import { expect, test } from 'vitest'
import { FIELD_TYPE } from '@/forms/dates/typing/fieldType'
import { timesWith } from './movedTimes'

const { startDate, startTime, endDate, endTime } = FIELD_TYPE
const format = { am: 'AM', pm: 'PM' }
// Daylight saving time starts in Europe in the night between these two days.
const saturday = (hours: number, minutes = 0) => new Date(2024, 2, 30, hours, minutes)
const sunday = (hours: number, minutes = 0) => new Date(2024, 2, 31, hours, minutes)

test.for([
  [startDate, sunday(0), sunday(9), sunday(10, 30)],
  [startTime, '1:15 PM', saturday(13, 15), saturday(14, 45)],
  [startTime, '12:15 AM', saturday(0, 15), saturday(1, 45)],
  [endTime, '11:00', saturday(9), saturday(11)],
  [endTime, '8:00', saturday(6, 30), saturday(8)],
  [endDate, sunday(0), saturday(9), sunday(10, 30)],
] as const)('%s becomes %s', ([field, value, start, end]) => {
  const times = { start: saturday(9), end: saturday(10, 30) }
  expect(timesWith(times, field, value, format)).toEqual({ start, end })
})
