import { expect, test } from 'vitest'
import { minuteOptions } from './minuteOptions'

test.for([
  { least: 0, present: 0, first: 0, last: 60, count: 13 },
  { least: 15, present: 15, first: 15, last: 60, count: 10 },
  { least: 0, present: 7, first: 0, last: 60, count: 14 },
  { least: 0, present: 90, first: 0, last: 90, count: 14 },
  { least: 75, present: 0, first: 75, last: 75, count: 1 },
])('from $least with $present', ({ least, present, first, last, count }) => {
  const options = minuteOptions(least, present)
  expect([options[0], options.at(-1), options.length]).toEqual([first, last, count])
})
