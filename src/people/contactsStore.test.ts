/*
 * Runs the people stores against served demo data, to check what is cached, what is requested
 * again and what a reset or another sign-in removes. The tests share their setup order: serve the
 * demo first, then sign in, then load.
 */
import { expect, test } from 'vitest'
import { resetCaches } from '@/core/caches/cacheResets'
import { serve, serveDemo } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useCollabGroupInfoStore } from './collabGroupInfoStore'
import { useContactInfoStore } from './contactInfoStore'
import { useContactsStore } from './contactsStore'
import { useUserStore } from './userStore'

test('people act for themselves', async () => {
  const user = useUserStore()
  await serveDemo()
  // The demo is served but nobody is signed in yet, so loading has to fail.
  await expect(user.loadUsers()).rejects.toThrow('Nobody')
  const { userid } = await signInToDemo()
  await user.loadUsers()
  expect(user.targetUserId).toBe(userid)
  expect(user.availableTargetUsers).toHaveLength(1)
  // Nothing was put into the contacts store by hand: its watcher copies the primary user in.
  expect(useContactsStore().getCachedContacts([userid])).toHaveLength(1)

  resetCaches(['user'])
  expect([user.fullName, user.userEmails, user.targetUserId]).toEqual([null, null, undefined])
})

test('people who were met are not asked for again', async () => {
  await serveDemo()
  await signInToDemo()
  const contacts = useContactsStore()
  const found = await contacts.searchContacts({ search: 'a', maxusers: 3 })
  const ids = found.map(({ id }) => id)
  expect(ids).toHaveLength(3)
  // This id is cached already, so the new name must be ignored. The comparison with `found` below
  // would show it otherwise.
  contacts.updateCache([{ id: ids[0], name: 'Somebody else' }])

  // `reads` collects the requests that reach this endpoint.
  const reads = serve('GetFullUsersById', [{ id: 9999, name: 'New' }])
  expect(await contacts.getContactsByIds(ids.toReversed())).toEqual(found.toReversed())
  expect(reads).toHaveLength(0)
  expect(await contacts.getContactsByIds([9999, ...ids])).toHaveLength(4)
  // Only the id that is not cached may be asked for.
  expect(reads[0]?.body).toMatchObject({ userids: [9999] })

  // Not awaited, so that the reset happens while the search is under way. Its result must end up
  // in the old map.
  const late = contacts.searchContacts({ search: 'e', maxusers: 3 })
  resetCaches(['contacts'])
  await late
  expect(contacts.allContacts).toEqual([])
})

test('contacts and groups of one organisation are not shown in the next', async () => {
  await serveDemo()
  const { userid } = await signInToDemo()
  const info = useContactInfoStore()
  const groups = useCollabGroupInfoStore()
  expect(await info.loadById('-3')).toEqual({ id: -3, name: '' })
  expect(info.getCachedContact(userid)).toBeNull()
  await info.loadById(userid)
  // Loaded by number and found by text, since both forms of an id share one entry.
  expect(info.getCachedContact(String(userid))?.id).toBe(userid)
  // Light records have a cache of their own, which the full load leaves empty.
  expect(info.getCachedContact(userid, true)).toBeNull()
  expect(await groups.loadCategories()).not.toEqual({})

  await signInToDemo('employee', 'sso')
  expect(info.getCachedContact(userid)).toBeNull()
  // Answers with no categories from now on, so an empty object proves that the earlier ones were
  // dropped and read again.
  serve('collabgroupcategories', { view: [] })
  expect(await groups.loadCategories()).toEqual({})
})
