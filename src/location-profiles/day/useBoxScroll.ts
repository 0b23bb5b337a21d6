import type { ShallowRef } from 'vue'
import { isMirrored } from '@/ui/isMirrored'

/** Scrolls a row of boxes. Positions count from the inline start, so right-to-left works too. */
export function useBoxScroll(
  strip: Readonly<ShallowRef<HTMLElement | null>>,
  track: Readonly<ShallowRef<HTMLElement | null>>,
) {
  const boxAt = (index: number) => track.value?.children[index]

  /**
   * A box's offset in the track, and its width. Avoids `getBoundingClientRect`, since a panel is
   * scaled while it opens.
   */
  function placeOf(box: HTMLElement) {
    const { offsetLeft: left = 0, offsetWidth: all = 0 } = track.value ?? {}
    const before = box.offsetLeft - left
    const width = box.offsetWidth
    return { start: isMirrored(strip.value) ? all - before - width : before, width }
  }

  /** A box's edges, relative to the start of the visible area. */
  function endsOf(box: Element) {
    const { left = 0, right = 0 } = strip.value?.getBoundingClientRect() ?? {}
    const own = box.getBoundingClientRect()
    return isMirrored(strip.value)
      ? { start: right - own.right, end: right - own.left }
      : { start: own.left - left, end: own.right - left }
  }

  function scrollBy(distance: number, behavior: ScrollBehavior = 'smooth') {
    strip.value?.scrollBy({ left: isMirrored(strip.value) ? -distance : distance, behavior })
  }

  function showStart(index: number, behavior?: ScrollBehavior) {
    const box = boxAt(index)
    if (box) scrollBy(endsOf(box).start, behavior)
  }

  function showEnd(index: number) {
    const box = boxAt(index)
    if (box) scrollBy(endsOf(box).end - (strip.value?.clientWidth ?? 0))
  }

  /** Scrolls to the next box that isn't fully visible. */
  function turn(isForward: boolean) {
    const all = [...(track.value?.children ?? [])].map(endsOf)
    const { clientWidth = 0 } = strip.value ?? {}
    if (isForward) {
      const next = all.find(({ end }) => end > clientWidth + 1)
      if (next) scrollBy(next.end - clientWidth)
    } else {
      const next = all.findLast(({ start }) => start < -1)
      if (next) scrollBy(next.start)
    }
  }

  return { placeOf, showStart, showEnd, turn }
}
