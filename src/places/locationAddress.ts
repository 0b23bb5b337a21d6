import type { LocationRecord } from '@/core/records/places/location'

/** The names of the groups around a location, the nearest first, and its own address. */
export function locationAddress(
  address = '',
  pids: readonly number[] = [],
  groups: readonly LocationRecord[] = [],
): string {
  return [...groupNames(pids[0], groups), address].filter(Boolean).join(', ')
}

function groupNames(id: number | undefined, groups: readonly LocationRecord[]): string[] {
  const group = groups.find((group) => group.id === Number(id))
  return group ? [group.name, ...groupNames(group.pids?.[0], groups)] : []
}
