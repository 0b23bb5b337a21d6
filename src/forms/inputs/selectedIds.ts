import { splitBitmask } from '@/core/bitmask'

/** More bits than that no number can tell apart. */
const maskWidth = 53

/** The chosen ids as texts: of a list, a single id, or the bits of a mask. */
export function selectedIds(value: unknown, isBitwise = false): Set<string> {
  if (!value) return new Set()
  if (Array.isArray(value)) return new Set(value.map(String))
  if (!isBitwise) return new Set([String(value)])
  const mask = Number(value)
  return new Set(Number.isInteger(mask) ? splitBitmask(mask, maskWidth).map(String) : [])
}

/**
 * The chosen ids after a choice: those of the source in its order, what it doesn't hold (yet), and
 * a newly chosen one last.
 */
export function toggledIds(
  source: readonly { id: unknown }[],
  selected: ReadonlySet<string>,
  id: string,
): string[] {
  const known = source.map((entry) => String(entry.id))
  const ids = [
    ...known.filter((entry) => selected.has(entry)),
    ...[...selected].filter((entry) => !known.includes(entry)),
  ]
  return selected.has(id) ? ids.filter((entry) => entry !== id) : [...ids, id]
}
