import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** Lets in only administrators whose organisation has public groups; others see the menu. */
export function enterPublicGroups() {
  const isOffered = useAuthkitStore().isAdmin && useFeatureFlagsStore().isShowPublicGroupsAdmin
  return isOffered || { name: 'authenticated.settings.index' }
}
