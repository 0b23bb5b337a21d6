import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'

/** Where overlays are drawn, and whether a dialog is open. */
export const useModalStore = defineStore('modal', () => {
  /** For dialogs and popovers. */
  const modalElement = shallowRef<HTMLElement | null>(null)
  /** For panels. */
  const slideupElement = shallowRef<HTMLElement | null>(null)
  /** For the lists of select controls. Overlays don't count presses in it as outside presses. */
  const dropdownElement = shallowRef<HTMLElement | null>(null)

  const openDialogs = ref(0)
  const modalOpen = computed(() => openDialogs.value > 0)

  function registerModal() {
    openDialogs.value++
  }

  function deregisterModal() {
    openDialogs.value--
  }

  return {
    modalElement,
    slideupElement,
    dropdownElement,
    modalOpen,
    registerModal,
    deregisterModal,
  }
})
