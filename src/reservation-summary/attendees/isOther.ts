import type { Attendee } from '@/core/records/people/attendee'
import { useUserStore } from '@/people/userStore'

/** Nobody calls or meets themselves. */
export function isOther({ userid }: Attendee) {
  return !!userid && userid !== useUserStore().targetUserId
}
