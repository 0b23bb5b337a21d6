/*
 * Stores a filter that selects only a group, expands it, and checks that the places below were
 * added while the rest of the filter stayed the same.
 */
import { expect, test } from 'vitest'
import { serve, serveDemo } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useLocationFiltersStore } from './locationFiltersStore'

test('a stored group gains the places below it, once', async () => {
  await serveDemo()
  await signInToDemo()
  const settings = useSettingsStore()
  await settings.initSettings()
  const places = useLocationFiltersStore()
  const { profile } = useUserProfileStore()
  const [form] = settings.forms
  const type = form?.resourcetypes[0] ?? 0
  // Finds a place inside a group, so that its first parent can serve as the stored selection.
  const place = (await places.getLocationHierarchy()).find(
    ({ pids, resourcetypes }) => pids.length && resourcetypes.includes(type),
  )
  const group = place?.pids[0]
  const key = `cfk${form?.id}`
  await profile.setKey(key, { locationfilter: [group], seats: 4 })

  await places.checkAndExpandLocationHierarchy()
  const filter = profile.getValue<{ locationfilter: number[] }>(key)
  expect(filter).toMatchObject({ seats: 4 })
  expect(filter?.locationfilter[0]).toBe(group)
  expect(filter?.locationfilter).toContain(place?.id)

  // The selection already holds the group's places, so a second run finds no change and must not
  // save anything.
  const saves = serve('SaveUserProfile', 500)
  await places.checkAndExpandLocationHierarchy()
  expect(saves).toHaveLength(0)
})
