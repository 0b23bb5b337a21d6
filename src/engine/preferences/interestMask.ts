import { splitBitmask } from '@/core/bitmask'
import type { Interest } from '@/core/records/automaticBooking'

/** Enough for any number that JSON carries whole. */
const BITS = 53

export function chosenInterests(interests: readonly Interest[], mask: number) {
  const bits = splitBitmask(mask, BITS)
  return interests.filter(({ id }) => bits.includes(id))
}

/** Bits that stand for no known interest stay as they are. */
export function withInterests(
  mask: number,
  interests: readonly Interest[],
  chosen: readonly Interest[],
) {
  const sum = (list: readonly Interest[]) => list.reduce((total, { id }) => total + id, 0)
  return mask - sum(chosenInterests(interests, mask)) + sum(chosen)
}
