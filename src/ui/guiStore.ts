import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { WINDOW_HEIGHT, WINDOW_WIDTH, type WindowHeight, type WindowWidth } from '@/ui/windowSize'

export const useGuiStore = defineStore('gui', () => {
  const containerWidth = ref<WindowWidth>(WINDOW_WIDTH.MOBILE)
  const containerHeight = ref<WindowHeight>(WINDOW_HEIGHT.SHORT)
  /** The application is narrower than 505 px. */
  const isMobile = computed({
    get: () => containerWidth.value === WINDOW_WIDTH.MOBILE,
    set: (isNarrow) => {
      containerWidth.value = isNarrow ? WINDOW_WIDTH.MOBILE : WINDOW_WIDTH.LAPTOP
    },
  })
  /** How far a panel is dragged down, in pixels, before it closes. */
  const verticalPanThreshold = ref(50)

  /** Sets the CSS variable `--name` on the root element. */
  function addCustomVariable(name: string, value: string) {
    document.documentElement.style.setProperty(`--${name}`, value)
  }

  /** Updates the size classes from the application's size in pixels. */
  function updateContainer(width: number, height: number) {
    containerWidth.value = classOf(width, [505, 834, 1024, 1512])
    containerHeight.value = classOf(height, [400, 500])
  }

  return {
    containerWidth,
    containerHeight,
    isMobile,
    isTabletScreen: computed(() => containerWidth.value === WINDOW_WIDTH.TABLET),
    isSmallLaptop: computed(() => containerWidth.value === WINDOW_WIDTH.SMALL_LAPTOP),
    /** Wider than a tablet. */
    isWideScreen: computed(() => containerWidth.value > WINDOW_WIDTH.TABLET),
    verticalPanThreshold,
    updateContainer,
    addCustomVariable,
  }
})

/** How many of the bounds the size has reached. */
function classOf<Class extends number>(size: number, bounds: number[]) {
  return bounds.filter((bound) => size >= bound).length as Class
}
