import { PROFILE_KEYS } from '@/profile/userPreferences'
import { useUserProfileStore } from '@/profile/userProfileStore'

/** Lets worker scripts read the user's preferences and store their own values there. */
export const userProfileBridge = {
  getValue: (key: string) => launchData()[key],

  setKey(key: string, value: unknown) {
    const { profile } = useUserProfileStore()
    profile
      .setKey(PROFILE_KEYS.LAUNCH_DATA, { ...launchData(), [key]: value })
      .catch((error: unknown) => console.error('What a script keeps could not be saved', error))
  },

  getFullProfileValue: (key: string) => useUserProfileStore().profile.getValue(key) ?? {},
}

function launchData() {
  const { profile } = useUserProfileStore()
  return profile.getValue<Record<string, unknown>>(PROFILE_KEYS.LAUNCH_DATA) ?? {}
}
