import { useDebounceFn, useMutationObserver, usePreferredDark } from '@vueuse/core'
import { watch } from 'vue'

/** Tells when colours that were read for a canvas may be others. */
export function onThemeChange(tell: () => void) {
  // Drags write their variables there, too, many times a second.
  const later = useDebounceFn(tell, 100)
  useMutationObserver(document.documentElement, later, { attributeFilter: ['style', 'class'] })
  watch(usePreferredDark(), later)
}
