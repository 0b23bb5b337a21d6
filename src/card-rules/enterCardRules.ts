import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'

/** Route guard: admits administrators if the feature flag is on, and loads the page's texts. */
export async function enterCardRules() {
  const isOffered = useAuthkitStore().isAdmin && useFeatureFlagsStore().isAdminSectionEnabled
  if (!isOffered) return { name: 'authenticated.settings.index' }
  await useIntlStore().loadAuthenticatedTranslations(undefined, ['admin'])
  return true
}
