/*
 * Saves a new picture for the signed-in demo user, reads the record again and expects the target
 * user to change with it.
 */
import { expect, test } from 'vitest'
import { serveDemo } from '@/core/testing'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useUserStore } from './userStore'

test('whom one acts for is shown with their new picture', async () => {
  await serveDemo()
  await signInToDemo()
  const user = useUserStore()
  await user.loadUsers()
  const { name, profilepic } = user.targetUser
  await user.saveUserProfilePicture('iVBORw0KGgo=', user.targetUserId)
  await user.loadPrimaryUserData()
  expect(user.targetUser).toMatchObject({ name, profilepic: expect.stringMatching(/image\/u\//i) })
  expect(user.targetUser.profilepic).not.toBe(profilepic)

  // With the choice forgotten, `targetUser` is an empty `User`, so its id is undefined.
  user.resetCache()
  expect(user.targetUserId).toBeUndefined()
})
