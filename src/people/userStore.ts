/*
 * Keeps one frozen record of the signed-in user in a Pinia store and derives the rest from it: the
 * possible targets, the target and single fields such as `fullName`. `loadUsers` reads the record
 * and chooses it as the target. `loadPrimaryUserData` and `takeSaved` renew only the record, and
 * the target follows because the choice is held as an id. `resetCache` drops both.
 */
import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { deepFreeze } from '@/core/caches/deepFreeze'
import { keptValue } from '@/core/caches/keptValue'
import {
  deleteUserProfilePicture,
  getUsersById,
  saveUserProfilePicture,
} from '@/core/endpoints/people'
import { User, type UserRecord } from '@/core/records/people/user'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** The signed-in person, and whom they act for: so far, always themselves. */
export const useUserStore = defineStore('user', () => {
  const primary = keptValue<Readonly<User>>(readPrimaryUser)
  const primaryUser = primary.value
  const availableTargetUsers = computed(() => (primaryUser.value ? [primaryUser.value] : []))
  const chosenId = ref<number>()
  /** Follows each change of the record, such as a new picture. */
  const targetUser = computed(
    (): Readonly<User> =>
      availableTargetUsers.value.find(({ id }) => id === chosenId.value) ?? new User(),
  )
  const targetUserId = computed(() => targetUser.value.id ?? undefined)

  async function readPrimaryUser(): Promise<Readonly<User> | null> {
    const { userid } = useAuthkitStore()
    if (!userid) throw new Error('Nobody is signed in')
    const [record] = await getUsersById([userid])
    // An answer without a record returns the user already held instead of wiping it.
    return record ? deepFreeze(new User(record)) : primaryUser.value
  }

  async function loadUsers() {
    const user = await primary.reload()
    // Only a record that is still the held one becomes the target. If the store was reset or given
    // another record during the read, the choice is left alone.
    if (user && user === primaryUser.value) setTargetUserById(user.id)
  }

  /** Reloads the signed-in user's record without changing the target user. */
  async function loadPrimaryUserData() {
    await primary.reload()
  }

  /** Applies saved fields to the user's record at once, so they show even if the reload fails. */
  function takeSaved(saved: UserRecord) {
    // Without a loaded user there is nothing to merge into, and null stays null. Fields missing
    // from `saved` keep their old values.
    primaryUser.value &&= deepFreeze(new User({ ...primaryUser.value, ...saved }))
    loadPrimaryUserData().catch(console.warn)
  }

  // An id outside `availableTargetUsers` is accepted, but `targetUser` is then an empty `User`.
  function setTargetUserById(id?: number | null) {
    chosenId.value = id ?? undefined
  }

  function resetCache() {
    chosenId.value = undefined
    primary.forget()
  }
  onCacheReset('user', resetCache)

  // Null stands for a missing user as well as for a missing field.
  const ofPrimaryUser = <Name extends keyof User>(name: Name) =>
    computed(() => primaryUser.value?.[name] ?? null)

  return {
    primaryUser,
    targetUser,
    targetUserId,
    availableTargetUsers,
    delegateUsers: computed((): User[] => []),
    primaryEmail: ofPrimaryUser('email'),
    primaryNumber: ofPrimaryUser('number'),
    profilePicUrl: ofPrimaryUser('profilepic'),
    username: ofPrimaryUser('username'),
    fullName: ofPrimaryUser('name'),
    userEmails: ofPrimaryUser('emails'),
    userNumbers: ofPrimaryUser('numbers'),
    loadoptions: ofPrimaryUser('loadoptions'),
    loadUsers,
    loadPrimaryUserData,
    takeSaved,
    setTargetUserById,
    saveUserProfilePicture,
    deleteUserProfilePicture,
    resetCache,
  }
})
