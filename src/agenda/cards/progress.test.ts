/*
 * Checks the share of time passed and the frame drawn from it, including values outside the
 * duration.
 */
import { expect, test } from 'vitest'
import { percentPassed, progressFrame } from './progress'

const at = (time: string) => new Date(`2026-06-09T${time}:00Z`)

// At 08:50, -10 of 120 minutes have passed, which is raised to 0. At 11:30 it is 150 of 120,
// lowered to 100.
test.for([
  { now: '08:50', percent: 0 },
  { now: '10:00', percent: 50 },
  { now: '11:30', percent: 100 },
])('$percent % have passed at $now', ({ now, percent }) => {
  expect(percentPassed(at('09:00'), at('11:00'), at(now))).toBe(percent)
})

// At 99 %, the last side has (99 - 87.5) / 12.5 = 0.92 of its length.
test.for([
  { percent: 0, sides: [0, 0, 0, 0, 0] },
  { percent: 12.5, sides: [100, 0, 0, 0, 0] },
  { percent: 50, sides: [100, 100, 50, 0, 0] },
  { percent: 99, sides: [100, 100, 100, 100, 92] },
  { percent: 100, sides: [100, 100, 100, 100, 100] },
])('the frame fills clockwise from the middle of its top: $percent %', ({ percent, sides }) => {
  expect(progressFrame(percent).map(({ drawn }) => drawn)).toEqual(sides)
})
