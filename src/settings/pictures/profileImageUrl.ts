import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** The URL of a profile picture; empty if there is none. */
export function profileImageUrl(profilepicguid?: string | null) {
  if (!profilepicguid) return ''
  return `${HOSTDOMAIN.value ?? ''}/webapi/image/u/${useAuthkitStore().dbtoken}/${profilepicguid}`
}
