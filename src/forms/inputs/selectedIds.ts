import { splitBitmask } from '@/core/bitmask'

/** The number of bits that a JavaScript number holds exactly. */
const maskWidth = 53

/** The selected ids as strings, from an array, a single id or a bitmask. */
export function selectedIds(value: unknown, isBitwise = false): Set<string> {
  if (!value) return new Set()
  if (Array.isArray(value)) return new Set(value.map(String))
  if (!isBitwise) return new Set([String(value)])
  const mask = Number(value)
  return new Set(Number.isInteger(mask) ? splitBitmask(mask, maskWidth).map(String) : [])
}

/**
 * The selected ids after toggling `id`: those in `source` in its order, then those it doesn't
 * contain (yet), then a newly selected one.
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
