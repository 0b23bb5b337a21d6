import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** Route guard: redirects to the menu unless the user is an admin and public groups are on. */
export function enterPublicGroups() {
  const isOffered = useAuthkitStore().isAdmin && useFeatureFlagsStore().isShowPublicGroupsAdmin
  return isOffered || { name: 'authenticated.settings.index' }
}
