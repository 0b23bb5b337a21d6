import { shallowRef, type Component } from 'vue'
import { fetchCode } from '@/core/fetchCode'

/**
 * What stands around wide pages. Not an async component, which is drawn a moment after the page
 * even when its file is here, and pushes that aside.
 */
export const wideNavigation = shallowRef<Component>()

export async function loadWideNavigation() {
  wideNavigation.value ??= (await fetchCode(() => import('./WideNavigation.vue'))).default
}
