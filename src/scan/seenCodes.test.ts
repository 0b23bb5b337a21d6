/*
 * Checks the waiting times of `createSeenCodes` on a fake clock, which moves only when a test
 * advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createSeenCodes } from './seenCodes'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a code that stays before the camera is followed every fifteen seconds, another one at once', () => {
  const seen = createSeenCodes()
  expect(seen.isNew('desk')).toBe(true)
  vi.advanceTimersByTime(15_000)
  expect(seen.isNew('desk')).toBe(false)
  // The limit is inclusive: at 15,000 ms the code still rests, at 15,001 it is new.
  vi.advanceTimersByTime(1)
  expect(seen.isNew('desk')).toBe(true)
  expect(seen.isNew('door')).toBe(true)
  // Only the last code is remembered, so the door's has displaced the desk's.
  expect(seen.isNew('desk')).toBe(true)
})

test('it is tried again sooner after a failure, and later after somebody has read on', () => {
  const seen = createSeenCodes()
  seen.isNew('desk')
  seen.tryAgainSoon()
  vi.advanceTimersByTime(3_001)
  expect(seen.isNew('desk')).toBe(true)
  vi.advanceTimersByTime(60_000)
  seen.restAgain()
  expect(seen.isNew('desk')).toBe(false)
})
