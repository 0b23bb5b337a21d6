import type { LoginData } from '@/core/records/loginData'

/** A person in their organisation, as one text; empty for nobody. */
export function personKey({ userid, dbtoken }: Partial<LoginData>) {
  return userid ? `${userid}_${dbtoken}` : ''
}
