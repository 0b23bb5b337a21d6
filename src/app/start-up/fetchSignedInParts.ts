import { fetchCode } from '@/core/fetchCode'

/** The sign-in pages do without these, so they come while those are filled in. */
export function fetchSignedInParts() {
  return fetchCode(() => import('./signedInParts'))
}

export type SignedInParts = Awaited<ReturnType<typeof fetchSignedInParts>>
