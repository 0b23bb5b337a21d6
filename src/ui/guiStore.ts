import { defineStore } from 'pinia'
import { ref } from 'vue'

export const useGuiStore = defineStore('gui', () => {
  /** The application element is narrower than 505 px. */
  const isMobile = ref(true)
  /** How far a panel is dragged down, in pixels, before it closes. */
  const verticalPanThreshold = ref(50)

  /** Sets the style variable `--name` for the whole page. */
  function addCustomVariable(name: string, value: string) {
    document.documentElement.style.setProperty(`--${name}`, value)
  }

  return { isMobile, verticalPanThreshold, addCustomVariable }
})
