import type {
  LocationPreferenceNode,
  StoredLocationPreference,
} from '@/core/records/automaticBooking'

type Node = LocationPreferenceNode
type Tree = readonly Node[]

/** A location as it stands in a list, with the names of those around it, nearest first. */
export interface ListedLocation {
  node: Node
  parents: string[]
}

function childrenOf({ children }: Node): Tree {
  return children ?? []
}

/** How many locations at any depth have this preference. */
export function countPreference(tree: Tree, type: number): number {
  return tree.reduce(
    (sum, node) => sum + Number(node.type === type) + countPreference(childrenOf(node), type),
    0,
  )
}

/** The topmost locations with this preference, each with all that is below it. */
export function locationsOfType(
  tree: Tree,
  type: number,
  parents: string[] = [],
): ListedLocation[] {
  return tree.flatMap((node) =>
    node.type === type
      ? { node, parents }
      : locationsOfType(childrenOf(node), type, [node.address, ...parents]),
  )
}

/** The names of those around a location, nearest first. */
export function parentsOf(tree: Tree, { locationId }: Node, parents: string[] = []): string[] {
  for (const node of tree) {
    if (node.locationId === locationId) return parents
    const found = parentsOf(childrenOf(node), { locationId, address: '' }, [
      node.address,
      ...parents,
    ])
    if (found.length) return found
  }
  return []
}

/** Somewhere below it, locations that lie side by side differ. Its own preference doesn't count. */
export function isMixed(node: Node): boolean {
  const children = childrenOf(node)
  return children.some((child) => child.type !== children[0]?.type || isMixed(child))
}

/** A choice holds for the location and for all below it. */
export function withPreference(tree: Tree, locationId: number, type: number): Node[] {
  return tree.map((node) => {
    if (node.locationId === locationId) return withType(node, type)
    return node.children?.length
      ? { ...node, children: withPreference(node.children, locationId, type) }
      : node
  })
}

function withType(node: Node, type: number): Node {
  return { ...node, type, children: node.children?.map((child) => withType(child, type)) }
}

/**
 * The locations whose name holds the text, below those around them. One that fits itself keeps all
 * that is below it, unless something there fits, too.
 */
export function filterLocations(entries: readonly ListedLocation[], search: string) {
  const text = search.trim().toLowerCase()
  if (!text) return [...entries]
  const filter = (node: Node): Node[] => {
    const children = childrenOf(node).flatMap(filter)
    if (children.length) return [{ ...node, children, isExpanded: true }]
    return node.address.toLowerCase().includes(text) ? [node] : []
  }
  return entries.flatMap(({ node, parents }) =>
    filter(node).map((found) => ({ node: found, parents })),
  )
}

/** For saving: headings are left out, and what was stored of locations beyond the tree stays. */
export function toStoredPreferences(
  tree: Tree,
  stored: readonly StoredLocationPreference[] = [],
): StoredLocationPreference[] {
  const inTree = pairsOf(tree)
  const known = new Set(inTree.map(({ locationid }) => locationid))
  return [...inTree, ...stored.filter(({ locationid }) => !known.has(locationid))]
}

function pairsOf(tree: Tree): StoredLocationPreference[] {
  return tree.flatMap((node) => [
    ...(node.locationId > 0 && typeof node.type === 'number'
      ? [{ locationid: node.locationId, type: node.type }]
      : []),
    ...pairsOf(childrenOf(node)),
  ])
}
