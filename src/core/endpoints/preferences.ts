/*
 * Reads the user profile through `service` with no arguments, and saves it through `request` with
 * the `authkit` token read at each call and `revision` 2 unless the caller passes another.
 */
import { host } from '../host'
import type { StoredProfile } from '../records/storedProfile'
import { postOptions, request, service } from '../server/transport'

export function getUserProfile() {
  return service<StoredProfile>('Services/UsersWS.svc/GetUserProfile')
}

/** Returns the raw `Response`, since the caller has to handle conflicts (409). */
export function saveUserProfile({
  profile_hash,
  profile_value,
  revision = 2,
}: StoredProfile & { revision?: number }) {
  const { token } = host().authkit()
  const options = postOptions({ token, profile_hash, profile_value, revision })
  return request('Services/UsersWS.svc/SaveUserProfile', { ...options, isChange: true }, true)
}
