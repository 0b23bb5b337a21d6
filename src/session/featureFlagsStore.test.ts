import { expect, test } from 'vitest'
import { serve, serveDemo } from '@/core/testing'
import { useFeatureFlagsStore } from './featureFlagsStore'
import { signInToDemo } from './sign-in/signInToDemo'

async function loadFlags(flags: Record<string, string>) {
  serve('GetFeatureFlags', flags)
  const store = useFeatureFlagsStore()
  await store.load()
  return store
}

test.each([
  [undefined, false],
  ['', false],
  ['enabled', true],
  ['"enabled"', true],
  ['Enabled', false],
  ['[]', true],
  ['[3,7]', true],
  ['["3"]', true],
  ['[7]', false],
  ['3', false],
])('the scheduler with the flag %j: %s for a member of group 3', async (flag, isEnabled) => {
  await serveDemo()
  await signInToDemo('scheduler')
  const flags = await loadFlags(flag === undefined ? {} : { 'FF-kq-scheduler': flag })
  expect(flags.isSchedulerEnabled).toBe(isEnabled)
})

test('a switch is on with its very word', async () => {
  const flags = await loadFlags({ 'FF-week-view': 'Enabled', 'FF-home-location': 'enabled' })
  expect(flags.isWeekViewEnabled).toBe(false)
  expect(flags.isHomeLocationEnabled).toBe(false)
  await loadFlags({ 'FF-week-view': 'enabled', 'FF-home-location': 'true' })
  expect(flags.isWeekViewEnabled).toBe(true)
  expect(flags.isHomeLocationEnabled).toBe(true)
  await loadFlags({ 'FF-reservation-suggestion': '[1,' })
  expect(flags.reservationSuggestionForms).toEqual([])
})

test('a failed read leaves the flags; another organisation never sees them', async () => {
  await serveDemo()
  await signInToDemo()
  const flags = useFeatureFlagsStore()
  await flags.load()
  expect(flags.isKestruneEnabled).toBe(true)

  serve('GetFeatureFlags', 503)
  await expect(flags.load()).rejects.toMatchObject({ message: 'Status 503' })
  expect(flags.isKestruneEnabled).toBe(true)

  await signInToDemo('employee', 'sso')
  expect(flags.isKestruneEnabled).toBe(false)
})
