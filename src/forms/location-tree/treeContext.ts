import { inject, type InjectionKey } from 'vue'
import type { LocationSelection } from '@/core/codes'
import type { LocationTreeNode } from '@/core/places/locationTree'

/** State shared by a tree's rows. Each row reads its own, so only changed rows re-render. */
export interface TreeContext {
  /**
   * On touch devices, rows are checkboxes and buttons instead of tree items: a touch screen reader
   * has one action per element, and a group needs two (select and expand).
   */
  isTouched: boolean
  checkedState(id: LocationTreeNode['id']): LocationSelection
  /** Undefined for a group that the user has never expanded or collapsed. */
  expanded(id: LocationTreeNode['id']): boolean | undefined
  toggleExpanded(id: LocationTreeNode['id'], isExpanded: boolean): void
  toggleSelected(node: LocationTreeNode): void
  /** The tooltip of a group's checkbox. */
  boxTitle(text: string, isSelected: boolean): string
}

export const treeContextKey: InjectionKey<TreeContext> = Symbol('location tree')

export function useTreeContext(): TreeContext {
  const context = inject(treeContextKey)
  if (!context) throw new Error('A row of the location tree needs a LocationTreeSelect around it')
  return context
}
