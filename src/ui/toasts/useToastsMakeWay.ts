import { watch } from 'vue'
import { useToastStore } from './toastStore'

/** Hides earlier toasts while a panel or menu is open. `useOverlay` already calls this. */
export function useToastsMakeWay(isOpen: () => boolean) {
  watch(
    isOpen,
    (isOpen, _, onCleanup) => {
      if (isOpen) onCleanup(useToastStore().makeWay())
    },
    { immediate: true },
  )
}
