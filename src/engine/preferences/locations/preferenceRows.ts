import { inject, type InjectionKey } from 'vue'
import type { LocationPreferenceNode } from '@/core/records/automaticBooking'

/** What all rows of the tree share. */
export interface PreferenceRows {
  /**
   * Plain lists of buttons in place of a tree. Who hears a touch screen read can only press what is
   * there, and an item of a tree has but one press.
   */
  isTouched: boolean
  isExpanded(node: LocationPreferenceNode): boolean
  toggle(node: LocationPreferenceNode): void
  /** Asks what is wanted of the location. */
  choose(node: LocationPreferenceNode): void
}

export const preferenceRowsKey: InjectionKey<PreferenceRows> = Symbol('preference rows')

export function usePreferenceRows(): PreferenceRows {
  const rows = inject(preferenceRowsKey)
  if (!rows) throw new Error('A row needs the page of location preferences around it')
  return rows
}
