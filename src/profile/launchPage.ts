import { useUserProfileStore } from './userProfileStore'

const launchPages = ['authenticated.agenda', 'authenticated.week-view', 'authenticated.live-view']

/** The page to begin with: of those that can be, the one where the person was last. */
export function storedLaunchPage() {
  const { profile, KEYS } = useUserProfileStore()
  const page = profile.getValue(KEYS.mobileLaunchPage)
  return launchPages.find((name) => name === page)
}

/** For those pages, when they open. */
export async function storeLaunchPage(name: string) {
  const { profile, KEYS } = useUserProfileStore()
  const isStored = name === (storedLaunchPage() ?? launchPages[0])
  if (!isStored) await profile.setKey(KEYS.mobileLaunchPage, name)
}
