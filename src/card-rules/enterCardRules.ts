import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'

/** Lets in only administrators whose organisation has the page, which has texts of its own. */
export async function enterCardRules() {
  const isOffered = useAuthkitStore().isAdmin && useFeatureFlagsStore().isAdminSectionEnabled
  if (!isOffered) return { name: 'authenticated.settings.index' }
  await useIntlStore().loadAuthenticatedTranslations(undefined, ['admin'])
  return true
}
