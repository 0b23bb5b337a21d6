import { shallowRef, type Component } from 'vue'
import { fetchCode } from '@/core/fetchCode'

/**
 * The header and sidebar of wide screens. Not an async component, which would render a moment after
 * the page even when already loaded, and shift the layout.
 */
export const wideNavigation = shallowRef<Component>()

export async function loadWideNavigation() {
  wideNavigation.value ??= (await fetchCode(() => import('./WideNavigation.vue'))).default
}
