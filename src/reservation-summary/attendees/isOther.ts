import type { Attendee } from '@/core/records/people/attendee'
import { useUserStore } from '@/people/userStore'

/** Whether the attendee is someone other than the target user, who can't contact themselves. */
export function isOther({ userid }: Attendee) {
  return !!userid && userid !== useUserStore().targetUserId
}
