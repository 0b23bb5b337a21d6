import { useUserProfileStore } from './userProfileStore'

/** The page that the person has chosen to begin with. */
export function storedLaunchPage() {
  const { profile, KEYS } = useUserProfileStore()
  const page = profile.getValue(KEYS.mobileLaunchPage)
  const offered = ['authenticated.agenda', 'authenticated.week-view', 'authenticated.live-view']
  return offered.find((name) => name === page)
}
