import type { LoginData } from '@/core/records/loginData'

/** A key for a user and their organisation; empty if there is no user. */
export function personKey({ userid, dbtoken }: Partial<LoginData>) {
  return userid ? `${userid}_${dbtoken}` : ''
}
