import { provideHost } from '@/core/host'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/profile/settingsStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'

/**
 * Hands `core` the services of the signed-in person. Load this module only once somebody has signed
 * in: the sign-in pages do without all that it brings.
 */
export function provideSignedInServices() {
  provideHost({
    user: () => {
      const { primaryUser, targetUserId } = useUserStore()
      return { primaryUserId: primaryUser?.id ?? undefined, targetUserId }
    },
    settings: useSettingsStore,
    featureFlags: useFeatureFlagsStore,
  })
}
