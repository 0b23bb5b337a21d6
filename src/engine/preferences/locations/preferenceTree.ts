import type {
  LocationPreferenceNode,
  StoredLocationPreference,
} from '@/core/records/automaticBooking'

type Node = LocationPreferenceNode
type Tree = readonly Node[]

/** A location in a flat list, with its ancestors' names, nearest first. */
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

/** The topmost locations with this preference, each with its subtree. */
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

/** The names of a location's ancestors, nearest first. */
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

/** Whether siblings differ anywhere in its subtree. Its own preference doesn't count. */
export function isMixed(node: Node): boolean {
  const children = childrenOf(node)
  return children.some((child) => child.type !== children[0]?.type || isMixed(child))
}

/** Returns the tree with the preference set on a location and all its descendants. */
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
 * The locations whose name contains the text, with their ancestors. A match keeps its whole
 * subtree, unless a descendant matches, too.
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

/** For saving: headings are left out, and stored preferences of locations outside the tree stay. */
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
