import type { LocationTreeNode } from '@/core/places/locationTree'

/**
 * The places whose name, address or path contains `text` (lower case), with their groups. The path
 * is a place's name plus its ancestors' names, so a floor's name matches all its places.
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
