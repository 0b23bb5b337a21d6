import { inject, type InjectionKey } from 'vue'
import type { LocationPreferenceNode } from '@/core/records/automaticBooking'

/** What all rows of the tree share. */
export interface PreferenceRows {
  /**
   * Renders lists of buttons instead of an ARIA tree. Touch screen readers have no arrow keys, and
   * a tree item has only one action.
   */
  isTouched: boolean
  isExpanded(node: LocationPreferenceNode): boolean
  toggle(node: LocationPreferenceNode): void
  /** Opens the panel that sets the location's preference. */
  choose(node: LocationPreferenceNode): void
}

export const preferenceRowsKey: InjectionKey<PreferenceRows> = Symbol('preference rows')

export function usePreferenceRows(): PreferenceRows {
  const rows = inject(preferenceRowsKey)
  if (!rows) throw new Error('A row needs the page of location preferences around it')
  return rows
}
