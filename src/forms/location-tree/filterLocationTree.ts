import type { LocationTreeNode } from '@/core/places/locationTree'

/**
 * The places whose name, address or path holds the text (in lower case), below their groups. The
 * path is a place's name and those of the groups above it, so a floor's name finds all of the floor.
 */
export function filterLocationTree(
  nodes: readonly LocationTreeNode[],
  text: string,
  parentPath = '',
  isGeneric = false,
): LocationTreeNode[] {
  return nodes.flatMap((node) => {
    // Groups made from addresses have the whole address as id.
    const isAddressGroup = !isGeneric && typeof node.id === 'string'
    const path = isAddressGroup ? String(node.id) : `${node.text} ${parentPath}`
    const items = filterLocationTree(node.items, text, path, isGeneric)
    if (items.length > 0) return { ...node, items }
    if (node.items.length > 0 || node.locationtype || isAddressGroup) return []
    const isFound = [path, node.address ?? ''].some((part) => part.toLowerCase().includes(text))
    return isFound ? node : []
  })
}
