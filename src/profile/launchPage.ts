import { useUserProfileStore } from './userProfileStore'

const launchPages = ['authenticated.agenda', 'authenticated.week-view', 'authenticated.live-view']

/** The page to open at start-up: the one of `launchPages` that the user visited last. */
export function storedLaunchPage() {
  const { profile, KEYS } = useUserProfileStore()
  const page = profile.getValue(KEYS.mobileLaunchPage)
  return launchPages.find((name) => name === page)
}

/** Called by each of `launchPages` when it opens. */
export async function storeLaunchPage(name: string) {
  const { profile, KEYS } = useUserProfileStore()
  const isStored = name === (storedLaunchPage() ?? launchPages[0])
  if (!isStored) await profile.setKey(KEYS.mobileLaunchPage, name)
}
