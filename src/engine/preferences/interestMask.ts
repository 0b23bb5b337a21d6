/*
 * Translates between a bitmask and the interests whose ids are its bits.
 */
import { splitBitmask } from '@/core/bitmask'
import type { Interest } from '@/core/records/automaticBooking'

/** The bits of a safe integer. */
const BITS = 53

export function chosenInterests(interests: readonly Interest[], mask: number) {
  const bits = splitBitmask(mask, BITS)
  return interests.filter(({ id }) => bits.includes(id))
}

/** Bits of unknown interests are preserved. */
export function withInterests(
  mask: number,
  interests: readonly Interest[],
  chosen: readonly Interest[],
) {
  const sum = (list: readonly Interest[]) => list.reduce((total, { id }) => total + id, 0)
  // With known ids 1 and 4, mask 13 and only 4 chosen, this gives 13 - 5 + 4 = 12, which keeps the
  // unknown 8.
  return mask - sum(chosenInterests(interests, mask)) + sum(chosen)
}
