import { inject, type InjectionKey } from 'vue'
import type { LocationSelection } from '@/core/codes'
import type { LocationTreeNode } from '@/core/places/locationTree'

/** What all rows of one tree share. A row asks for itself, so that only changed rows are drawn again. */
export interface TreeContext {
  /**
   * Check boxes and buttons in place of a tree. Who hears a touch screen read can only press what is
   * there, and an item of a tree has but one press.
   */
  isTouched: boolean
  checkedState(id: LocationTreeNode['id']): LocationSelection
  /** Nothing for a group that was never opened or closed by hand. */
  expanded(id: LocationTreeNode['id']): boolean | undefined
  toggleExpanded(id: LocationTreeNode['id'], isExpanded: boolean): void
  toggleSelected(node: LocationTreeNode): void
  /** What the check box beside a group does. */
  boxTitle(text: string, isSelected: boolean): string
}

export const treeContextKey: InjectionKey<TreeContext> = Symbol('location tree')

export function useTreeContext(): TreeContext {
  const context = inject(treeContextKey)
  if (!context) throw new Error('A row of the location tree needs a LocationTreeSelect around it')
  return context
}
