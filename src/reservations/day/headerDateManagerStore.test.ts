/*
 * Checks that the selected day is cut to midnight, finds its index in the week and returns to
 * today on a cache reset. The date is faked before the store is created, because the store starts
 * out with the clock's today.
 */
import { expect, test, vi } from 'vitest'
import { resetCaches } from '@/core/caches/cacheResets'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useHeaderDateManagerStore } from './headerDateManagerStore'

test('the selected day has no time, a place in its week, and is today again after a logout', () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 9, 12), toFake: ['Date'] })
  const header = useHeaderDateManagerStore()
  expect(header.selectedDate).toEqual(new Date(2026, 5, 9))

  const sunday = new Date(2026, 5, 14, 18, 45)
  header.setDate(sunday)
  expect(header.selectedDate).toEqual(new Date(2026, 5, 14))
  expect(sunday.getHours()).toBe(18)
  expect(header.selectedPageNumber).toBe(6)
  const { profile, KEYS } = useUserProfileStore()
  // The index must change at once, so the save isn't awaited and its failure is ignored.
  profile.setKey(KEYS.firstDayOfWeek, 0).catch(() => {})
  expect(header.selectedPageNumber).toBe(0)

  resetCaches(['header-date-manager'])
  expect(header.selectedDate).toEqual(new Date(2026, 5, 9))
})
