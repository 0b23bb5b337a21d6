import type { FocusTrap } from 'focus-trap'

// Separate from `useOverlay`, so that the agenda can check for open overlays without loading the
// focus-trap library.

export interface Overlay {
  /**
   * The overlay's element; null before it renders and once it starts to close. Its z-index decides
   * which overlay is on top.
   */
  element: () => HTMLElement | null
  /** Return false to pause the focus trap. */
  keepsFocus?: () => boolean
  /**
   * An element, or a selector within the overlay. Defaults to `[data-focus-first]`, then to the
   * first tabbable element.
   */
  initialFocus?: () => HTMLElement | string | undefined
  /** Counts towards `modalOpen` of the modal store. */
  isDialog?: boolean
  /** It has its own route, so the browser's Back navigates instead of calling `onEscape`. */
  isPage?: boolean
  onEscape?: () => void
  onPressOutside?: () => void
}

export interface Layer {
  element: HTMLElement
  overlay: Overlay
  trap: FocusTrap
  /** Where to return the focus: this overlay's opener, then those of the overlays before it. */
  openers: Element[]
  lastFocused?: HTMLElement
}

/** The open overlays, oldest first. */
export const layers: Layer[] = []

/** The top overlay by z-index; the latest wins a tie. A nested one is never below its parent. */
export function topLayer(): Layer | undefined {
  const level = ({ element }: Layer) =>
    Math.max(
      ...layers
        .filter((other) => other.element.contains(element))
        .map((other) => Number(getComputedStyle(other.element).zIndex) || 0),
    )
  return layers.toSorted((a, b) => level(a) - level(b)).at(-1)
}

/** Calls the top overlay's `onEscape`, which may leave it open. Returns false if none is open. */
export function closeTopOverlay() {
  const top = topLayer()
  top?.overlay.onEscape?.()
  return !!top
}

/** `closeTopOverlay` for the browser's Back; does nothing if the top overlay is a page. */
export function closeOverPage() {
  return !topLayer()?.overlay.isPage && closeTopOverlay()
}
