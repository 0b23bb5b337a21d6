import { expandSelectedGroups, fullySelectedIds } from '@/core/places/locationSelection'
import type { LocationTreeNode } from '@/core/places/locationTree'

type Id = LocationTreeNode['id']

/** The first node with the id, looking into each branch before the next one. */
export function findTreeNode(
  id: Id,
  nodes: readonly LocationTreeNode[],
): LocationTreeNode | undefined {
  for (const node of nodes) {
    const found = node.id === id ? node : findTreeNode(id, node.items)
    if (found) return found
  }
  return undefined
}

/** The nodes with everything below them, each before its children. */
export function flattenTree(
  nodes: LocationTreeNode | readonly LocationTreeNode[],
): LocationTreeNode[] {
  return [nodes].flat().flatMap((node) => [node, ...flattenTree(node.items)])
}

/**
 * The selection after the branches were chosen or given up. They are what the filter shows; what it
 * hides keeps its state, since the selection is widened and narrowed over the whole tree.
 */
export function changedSelection(
  selected: readonly Id[],
  tree: readonly LocationTreeNode[],
  branches: readonly LocationTreeNode[],
  { isChosen, isGeneric = false }: { isChosen: boolean; isGeneric?: boolean },
): Id[] {
  const ids = new Set(
    flattenTree(branches)
      .map(({ id }) => id)
      .filter((id) => (isGeneric ? !!id : typeof id === 'number' && id > 0)),
  )
  const { selection } = expandSelectedGroups(selected, tree)
  return fullySelectedIds(
    isChosen ? [...selection, ...ids] : selection.filter((id) => !ids.has(id)),
    tree,
  )
}
