import { fetchCode } from '@/core/fetchCode'

/** Loads the signed-in bundle. The sign-in pages don't need it; it loads while the user types. */
export function fetchSignedInParts() {
  return fetchCode(() => import('./signedInParts'))
}

export type SignedInParts = Awaited<ReturnType<typeof fetchSignedInParts>>
