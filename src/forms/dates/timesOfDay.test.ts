import { expect, test } from 'vitest'
import { timesOfDay } from './timesOfDay'

function clock(date: Date | undefined) {
  return date && `${date.getHours()}:${date.getMinutes()}:${date.getSeconds()}`
}

test.each([
  { at: [9, 30], step: 60, count: 25, place: 10 },
  { at: [23, 30], step: 60, count: 25, place: 24 },
  { at: [9, 15], step: 15, count: 96, place: 37 },
  { at: [9, 45], step: 45, count: 48, place: 19 },
  { at: [9, 50], step: 25, count: 72, place: 29 },
  { at: [9, 0], step: 90, count: 24, place: 9 },
  { at: [9, 0, 30], step: 60, count: 25, place: 10 },
])('$at with a step of $step: $count times', ({ at, step, count, place }) => {
  const [hour = 0, minute = 0, second = 0] = at
  const selected = new Date(2025, 4, 5, hour, minute, second)
  const times = timesOfDay(selected, step)
  expect(times).toHaveLength(count)
  expect(clock(times[place])).toBe(clock(selected))
  expect(times).toEqual(times.toSorted((a, b) => a.getTime() - b.getTime()))
})
