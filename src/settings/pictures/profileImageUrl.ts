import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** Where the server keeps a picture; nothing for who has none. */
export function profileImageUrl(profilepicguid?: string | null) {
  if (!profilepicguid) return ''
  return `${HOSTDOMAIN.value ?? ''}/webapi/image/u/${useAuthkitStore().dbtoken}/${profilepicguid}`
}
