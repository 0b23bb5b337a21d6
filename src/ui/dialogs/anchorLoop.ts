import type { ComponentPublicInstance } from 'vue'

/** A `ref` of the element that floats beside an anchor. */
export type AnchorLoop = (element: Element | ComponentPublicInstance | null) => void
