import { watch } from 'vue'
import { useToastStore } from './toastStore'

/** Earlier toasts don't cover a panel or menu while it is open. `useOverlay` does this by itself. */
export function useToastsMakeWay(isOpen: () => boolean) {
  watch(
    isOpen,
    (isOpen, _, onCleanup) => {
      if (isOpen) onCleanup(useToastStore().makeWay())
    },
    { immediate: true },
  )
}
