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

/** Each holds the texts whose keys begin with its name. */
const agendaTexts = ['common', 'culture', 'outlookui', 'login', 'mobile']
const otherTexts = ['edit-res', 'mobile2', 'orvanta', 'RecurrenceType', 'chat', 'scheduler']

/** What the agenda shows, and what it decides by. */
export const loads: Record<Load, (preferences?: Promise<unknown>) => Promise<unknown>> = {
  loadUsersInfo: () => useUserStore().loadUsers(),
  loadLocale: () =>
    useIntlStore().loadAuthenticatedTranslations(useAuthkitStore().language, agendaTexts),
  loadFeatureFlags: () => useFeatureFlagsStore().load(),
  loadLookAndFeel: (preferences) => useThemeStore().initTheme(preferences),
  initSettings: () => useSettingsStore().initForAgenda(),
  loadLanguages: async () => {},
}

/** What everything else needs besides. It follows soon after the agenda, and before any other page. */
const laterLoads: Partial<Record<Load, ReturnType<typeof keptRead<[], unknown>>>> = {
  loadLocale: keptRead(() =>
    useIntlStore().loadLaterTranslations(useAuthkitStore().language, otherTexts),
  ),
  initSettings: keptRead(() => useSettingsStore().initSettings()),
  loadLanguages: keptRead(() => useIntlStore().loadLanguages()),
}

/** Loads that were begun before the start-up came to them. */
const begun = new Map<string, Promise<unknown>>()

/** Where the agenda doesn't come first, everything is waited for. */
export async function load(name: Load, isForAgenda: boolean) {
  const loading = begun.get(name)
  begun.delete(name)
  await Promise.all([loading ?? loads[name](), isForAgenda || laterLoads[name]?.read()])
}

/** Reads what is missing; what has failed is asked for again by the next call. */
export async function loadRest() {
  await Promise.all(Object.values(laterLoads).map(({ read }) => read()))
}

/** Takes up the preferences of whoever has signed in. What needs none is begun at the same time. */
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
  const { readAhead, loadAhead } = useAgendaStore()
  readAhead()
  // Whose reservations they are is known only then.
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
