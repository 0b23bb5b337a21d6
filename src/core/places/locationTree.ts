import { LOCATION_TYPES, type LocationType } from '../codes'
import type { CompoundAddress } from '../records/places/location'

/** What the tree needs to know of a location or group. */
export interface LocationTreeRow {
  id: number
  name: string
  locationtype: LocationType
  /** Ids of the groups above, the direct parent first. */
  pids: readonly number[]
  co: CompoundAddress | null
  resourcetypes: readonly number[]
  address?: string
}

export interface LocationTreeNode {
  /** Groups made from addresses have their path as id. */
  id: number | string
  text: string
  items: LocationTreeNode[]
  /** Resource types. */
  rt?: number[]
  address?: string
  /** Only on groups. */
  locationtype?: typeof LOCATION_TYPES.GROUP
}

type NodeMap = Map<number | string, LocationTreeNode>

/** The tree that location pickers show. Rows may come in any order. */
export function buildLocationTree(rows: readonly LocationTreeRow[]): LocationTreeNode[] {
  const nodes: NodeMap = new Map()
  const roots = new Set<LocationTreeNode>()
  /** Children that came before their parent. */
  const orphans = new Map<number, LocationTreeNode[]>()

  for (const row of rows) {
    const node: LocationTreeNode = {
      id: row.id,
      text: row.name,
      items: orphans.get(row.id) ?? [],
      rt: [...row.resourcetypes],
      address: row.address,
    }
    if (row.locationtype === LOCATION_TYPES.GROUP) node.locationtype = LOCATION_TYPES.GROUP
    nodes.set(row.id, node)

    const [parentId] = row.pids
    if (parentId === undefined) {
      roots.add((row.co && addAddressGroups(row.co, node, nodes)) ?? node)
      continue
    }
    const siblings = nodes.get(parentId)?.items ?? orphans.get(parentId)
    if (siblings) siblings.push(node)
    else orphans.set(parentId, [node])
  }
  return [...roots]
}

/**
 * Puts a location without a parent under groups made from its address levels, such as country and
 * town. Returns the topmost group, or undefined if the address has no levels.
 */
export function addAddressGroups(
  address: CompoundAddress,
  node: LocationTreeNode,
  nodes: NodeMap,
): LocationTreeNode | undefined {
  const { p1, p2, p3, p4, p5, p6, p7 } = address
  let top: LocationTreeNode | undefined
  let current: LocationTreeNode | undefined
  let previous: string | undefined
  for (const level of [p1, p2, p3, p4, p5, p6, p7]) {
    // Levels that repeat the one above, or are left out, make no group of their own.
    if (!level || level === previous) continue
    previous = level
    const path = `${current?.id ?? ''}${level}`
    let group = nodes.get(path)
    if (!group) {
      group = { id: path, text: level, items: [], locationtype: LOCATION_TYPES.GROUP }
      nodes.set(path, group)
    }
    if (current && !current.items.includes(group)) current.items.push(group)
    current = group
    top ??= group
  }
  current?.items.push(node)
  return top
}
