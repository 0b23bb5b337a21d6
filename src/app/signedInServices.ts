import { provideHost } from '@/core/host'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/profile/settingsStore'
import { useThemeStore } from '@/profile/themeStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useAuthkitStore } from '@/session/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import type { Load } from './appMobileMachine'

const textPacks = [
  'common',
  'culture',
  'outlookui',
  'login',
  'edit-res',
  'mobile',
  'mobile2',
  'orvanta',
  'RecurrenceType',
  'chat',
  'scheduler',
]

export const loads: Record<Load, () => Promise<unknown>> = {
  loadUsersInfo: () => useUserStore().loadUsers(),
  loadLocale: () =>
    useIntlStore().loadAuthenticatedTranslations(useAuthkitStore().language, textPacks),
  loadFeatureFlags: () => useFeatureFlagsStore().load(),
  loadLookAndFeel: () => useThemeStore().initTheme(),
  initSettings: () => useSettingsStore().initSettings(),
  loadLanguages: () => useIntlStore().loadLanguages(),
}

/** Takes up the preferences of whoever has signed in. */
export async function handlePostLogin() {
  provideSignedInServices()
  const { language, profile_hash } = useAuthkitStore().authData
  useSettingsStore().setLanguage(language ?? null)
  await useUserProfileStore().profile.validateProfile(profile_hash)
}

function provideSignedInServices() {
  provideHost({
    user: () => {
      const { primaryUser, targetUserId } = useUserStore()
      return { primaryUserId: primaryUser?.id ?? undefined, targetUserId }
    },
    settings: useSettingsStore,
    featureFlags: useFeatureFlagsStore,
  })
}

/** The page that the person has chosen to begin with. */
export function storedLaunchPage() {
  const { profile, KEYS } = useUserProfileStore()
  const page = profile.getValue(KEYS.mobileLaunchPage)
  const offered = ['authenticated.agenda', 'authenticated.week-view', 'authenticated.live-view']
  return offered.find((name) => name === page)
}
