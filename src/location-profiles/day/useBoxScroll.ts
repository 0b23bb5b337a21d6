import type { ShallowRef } from 'vue'
import { isMirrored } from '@/ui/isMirrored'

/** Scrolling along boxes in a row, from the start of the line of text whatever the language. */
export function useBoxScroll(
  strip: Readonly<ShallowRef<HTMLElement | null>>,
  track: Readonly<ShallowRef<HTMLElement | null>>,
) {
  const boxAt = (index: number) => track.value?.children[index]

  /**
   * Where a box begins among all, and how wide it is. Not by what is on screen: a panel grows while it
   * opens.
   */
  function placeOf(box: HTMLElement) {
    const { offsetLeft: left = 0, offsetWidth: all = 0 } = track.value ?? {}
    const before = box.offsetLeft - left
    const width = box.offsetWidth
    return { start: isMirrored(strip.value) ? all - before - width : before, width }
  }

  /** From the start of what is in view. */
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

  /** Brings the next box into view that is not yet whole. */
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
