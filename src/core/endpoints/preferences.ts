import { host } from '../host'
import type { StoredProfile } from '../records/storedProfile'
import { postOptions, request, service } from '../server/transport'

export function getUserProfile() {
  return service<StoredProfile>('Services/UsersWS.svc/GetUserProfile')
}

/** Answers the response itself, since a conflict (409) is part of the plan. */
export function saveUserProfile({
  profile_hash,
  profile_value,
  revision = 2,
}: StoredProfile & { revision?: number }) {
  const { token } = host().authkit()
  const options = postOptions({ token, profile_hash, profile_value, revision })
  return request('Services/UsersWS.svc/SaveUserProfile', { ...options, isChange: true }, true)
}
