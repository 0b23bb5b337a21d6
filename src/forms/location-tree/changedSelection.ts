import { expandSelectedGroups, fullySelectedIds } from '@/core/places/locationSelection'
import type { LocationTreeNode } from '@/core/places/locationTree'

type Id = LocationTreeNode['id']

/** The nodes with everything below them, each before its children. */
function flattenTree(nodes: LocationTreeNode | readonly LocationTreeNode[]): LocationTreeNode[] {
  return [nodes].flat().flatMap((node) => [node, ...flattenTree(node.items)])
}

/**
 * The selection after selecting or deselecting `branches`, which come from the filtered tree. Nodes
 * hidden by the filter keep their state, since groups are resolved against the whole tree.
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
