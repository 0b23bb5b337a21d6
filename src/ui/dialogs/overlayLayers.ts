import type { FocusTrap } from 'focus-trap'

// Apart from `useOverlay`: the agenda asks what is open long before anything is, and does without its library.

export interface Overlay {
  /** The open overlay; null before it is drawn and once it starts to close. Its z-index counts. */
  element: () => HTMLElement | null
  /** False while something inside holds the focus itself. */
  keepsFocus?: () => boolean
  /** An element or a selector within the overlay; else what has `data-focus-first`, else the first. */
  initialFocus?: () => HTMLElement | string | undefined
  /** The page counts it as an open dialog. */
  isDialog?: boolean
  /** It has an address of its own, so the browser's way back leaves it without further ado. */
  isPage?: boolean
  onEscape?: () => void
  onPressOutside?: () => void
}

export interface Layer {
  element: HTMLElement
  overlay: Overlay
  trap: FocusTrap
  /** What had the focus before, and what had it before the overlay under this one opened. */
  openers: Element[]
  lastFocused?: HTMLElement
}

/** What is open, in the order in which it was opened. */
export const layers: Layer[] = []

/** An overlay drawn inside another stands as high as that. Of equals the latest is on top. */
export function topLayer(): Layer | undefined {
  const level = ({ element }: Layer) =>
    Math.max(
      ...layers
        .filter((other) => other.element.contains(element))
        .map((other) => Number(getComputedStyle(other.element).zIndex) || 0),
    )
  return layers.toSorted((a, b) => level(a) - level(b)).at(-1)
}

/** Whether there was one. Those that wait for a decision stay. */
export function closeTopOverlay() {
  const top = topLayer()
  top?.overlay.onEscape?.()
  return !!top
}

/** The same before the browser's way back. */
export function closeOverPage() {
  return !topLayer()?.overlay.isPage && closeTopOverlay()
}
