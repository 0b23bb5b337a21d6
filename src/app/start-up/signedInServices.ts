import { provideHost } from '@/core/host'
import { keptRead } from '@/core/server/keptRead'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useThemeStore } from '@/profile/themeStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useAgendaStore } from '@/reservations/day/agendaStore'
import { useSyncDataStore } from '@/reservations/sync/syncDataStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useIntlStore } from '@/session/intlStore'
import { forgetOthersDraft } from '@/session/keptDraft'
import { signedInPerson } from '@/session/onOtherPerson'
import { forgetOthersRestoreLink } from '@/session/sign-in/launchLink'
import type { Load } from './appMobileMachine'

/** Text namespaces: each holds the keys that begin with its name. */
const agendaTexts = ['common', 'culture', 'outlookui', 'login', 'mobile']
const otherTexts = ['edit-res', 'mobile2', 'orvanta', 'RecurrenceType', 'chat', 'scheduler']

/** The loads that the agenda needs. */
export const loads: Record<Load, (preferences?: Promise<unknown>) => Promise<unknown>> = {
  loadUsersInfo: () => useUserStore().loadUsers(),
  loadLocale: () =>
    useIntlStore().loadAuthenticatedTranslations(useAuthkitStore().language, agendaTexts),
  loadFeatureFlags: () => useFeatureFlagsStore().load(),
  loadLookAndFeel: (preferences) => useThemeStore().initTheme(preferences),
  initSettings: () => useSettingsStore().initForAgenda(),
  loadLanguages: async () => {},
}

/** The loads that the rest needs. They run soon after the agenda, or before any other page. */
const laterLoads: Partial<Record<Load, ReturnType<typeof keptRead<[], unknown>>>> = {
  loadLocale: keptRead(() =>
    useIntlStore().loadLaterTranslations(useAuthkitStore().language, otherTexts),
  ),
  initSettings: keptRead(() => useSettingsStore().initSettings()),
  loadLanguages: keptRead(() => useIntlStore().loadLanguages()),
}

/** Loads that `handlePostLogin` started early, before the statechart asks for them. */
const begun = new Map<string, Promise<unknown>>()

/** Runs one load. Unless the agenda opens first, also waits for its entry in `laterLoads`. */
export async function load(name: Load, isForAgenda: boolean) {
  const loading = begun.get(name)
  begun.delete(name)
  await Promise.all([loading ?? loads[name](), isForAgenda || laterLoads[name]?.read()])
}

/** Runs the later loads. Their results are cached; a failed one is retried by the next call. */
export async function loadRest() {
  await Promise.all(Object.values(laterLoads).map(({ read }) => read()))
}

/** Loads the signed-in user's preferences, and starts the `loads` in parallel. */
export async function handlePostLogin() {
  forgetOthersDraft()
  forgetOthersRestoreLink(signedInPerson())
  provideSignedInServices()
  for (const { forget } of Object.values(laterLoads)) forget()
  const { language, profile_hash } = useAuthkitStore().authData
  useSettingsStore().setLanguage(language ?? null)
  const preferences = useUserProfileStore().profile.validateProfile(profile_hash)
  for (const [name, start] of Object.entries(loads)) {
    const loading = start(preferences)
    // Avoids an unhandled rejection; `load` reports the failure.
    loading.catch(() => {})
    begun.set(name, loading)
  }
  await preferences
}

/** Prefetches the agenda's first day before its page opens. */
export function readAgenda() {
  useSyncDataStore()
  const { readAhead, loadAhead } = useAgendaStore()
  readAhead()
  // The target user is known only after this load.
  begun.get('loadUsersInfo')?.then(loadAhead, () => {})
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
