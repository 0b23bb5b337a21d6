import { provideHost } from '@/core/host'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/profile/settingsStore'
import { useThemeStore } from '@/profile/themeStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useAgendaStore } from '@/reservations/agendaStore'
import { useSyncDataStore } from '@/reservations/syncDataStore'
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

export const loads: Record<Load, (preferences?: Promise<unknown>) => Promise<unknown>> = {
  loadUsersInfo: () => useUserStore().loadUsers(),
  loadLocale: () =>
    useIntlStore().loadAuthenticatedTranslations(useAuthkitStore().language, textPacks),
  loadFeatureFlags: () => useFeatureFlagsStore().load(),
  loadLookAndFeel: (preferences) => useThemeStore().initTheme(preferences),
  initSettings: () => useSettingsStore().initSettings(),
  loadLanguages: () => useIntlStore().loadLanguages(),
}

/** Loads that were begun before the start-up came to them. */
const begun = new Map<string, Promise<unknown>>()

export async function load(name: Load) {
  const loading = begun.get(name)
  begun.delete(name)
  await (loading ?? loads[name]())
}

/** Takes up the preferences of whoever has signed in. What needs none is begun at the same time. */
export async function handlePostLogin() {
  provideSignedInServices()
  const { language, profile_hash } = useAuthkitStore().authData
  useSettingsStore().setLanguage(language ?? null)
  const preferences = useUserProfileStore().profile.validateProfile(profile_hash)
  for (const [name, start] of Object.entries(loads)) {
    const loading = start(preferences)
    // Whoever takes it up is told.
    loading.catch(() => {})
    begun.set(name, loading)
  }
  await preferences
}

/** Asks for what the agenda shows first, while its page is still on its way. */
export function readAgenda() {
  // Changes are told from its creation on, so none that this answer lacks is missed.
  useSyncDataStore()
  useAgendaStore().readAhead()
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

export { storedLaunchPage } from '@/profile/launchPage'
