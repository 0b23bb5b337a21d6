import { useDebounceFn, useMutationObserver, usePreferredDark } from '@vueuse/core'
import { watch } from 'vue'

/** Calls `tell` when the theme's colours may have changed, so that canvases can be repainted. */
export function onThemeChange(tell: () => void) {
  // Debounced: drags also set CSS variables on the root element, many times a second.
  const later = useDebounceFn(tell, 100)
  useMutationObserver(document.documentElement, later, { attributeFilter: ['style', 'class'] })
  watch(usePreferredDark(), later)
}
