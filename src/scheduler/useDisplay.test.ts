import { beforeEach, expect, test } from 'vitest'
import { serveDemo } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useDisplay } from './useDisplay'

const LONDON = 'GMT Standard Time'
const NEW_YORK = 'Eastern Standard Time'
const KOLKATA = 'India Standard Time'

beforeEach(async () => {
  await serveDemo()
  await signInToDemo()
  await useSettingsStore().initSettings()
})

const store = (key: string, value: unknown) => useUserProfileStore().profile.setKey(key, value)

test.each([
  ['nothing', undefined, [LONDON]],
  ['zones that the server no longer knows', ['Old Time'], [LONDON]],
  ['some that it knows', ['Old Time', NEW_YORK, NEW_YORK], [NEW_YORK]],
  ['no list', 'x', [LONDON]],
])('with %s stored, the grid still has a clock', async (_, stored, zones) => {
  await store('schSTZs', stored)
  expect(useDisplay().zones).toEqual(zones)
})

test('the zone that counts stands next to the places, and another takes over when it goes', () => {
  const display = useDisplay()
  for (const code of [NEW_YORK, KOLKATA, 'Nowhere', KOLKATA]) display.addZone(code)
  display.putZoneFirst(KOLKATA)
  expect(display.axis.map(({ code }) => code)).toEqual([NEW_YORK, LONDON, KOLKATA])
  expect(display.zone).toBe('Asia/Kolkata')
  display.removeZone(KOLKATA)
  expect(display.zone).toBe('Europe/London')
  for (const code of [LONDON, NEW_YORK]) display.removeZone(code)
  expect(display.zones).toEqual([LONDON])
})

test.each([
  [20, 20],
  [7, 15],
  [0, 15],
  ['15', 15],
])('a stored step of %s gives %i minutes', async (stored, minutes) => {
  await store('schTI', stored)
  expect(useDisplay().step).toBe(minutes)
})
