import { useMediaQuery, useResizeObserver } from '@vueuse/core'
import { computed, onMounted, shallowRef } from 'vue'
import type { Span } from './lanes'
import { isMirrored } from '@/ui/isMirrored'

interface Viewed {
  scroller: () => HTMLElement | null
  rows: () => boolean
  hours: () => Span
  step: () => number
  zones: () => number
  /** Times are written with am and pm. */
  isHalfDayClock: () => boolean
}

/** The grid's sizes and visible range. Sizes are fixed, so that positions need no DOM measurement. */
export function useLaneView(props: Viewed) {
  const isTouch = useMediaQuery('(pointer: coarse)')
  const area = shallowRef({ width: 0, height: 0, rem: 16 })

  /** In pixels. */
  const sizes = computed(() => {
    const { rem, width } = area.value
    const zones = props.zones()
    if (props.rows()) {
      const head = width < 505 ? 7.5 : 11
      return { lane: 5.4375 * rem, hour: 9 * rem, head: head * rem, axis: 1.75 * zones * rem }
    }
    // A slot is at least one line of text high, and higher on touch screens.
    const [hour, least] = isTouch.value ? [6, 1.5] : [4.5, 1.125]
    const zone = props.isHalfDayClock() ? 5.3125 : 4
    return {
      lane: 12.5 * rem,
      hour: Math.max(hour, (least * 60) / props.step()) * rem,
      head: 4.75 * rem,
      axis: zone * zones * rem,
    }
  })
  const perMinute = computed(() => sizes.value.hour / 60)
  const remPerMinute = computed(() => perMinute.value / area.value.rem)

  function measure() {
    const element = props.scroller()
    if (!element) return
    const { clientWidth: width, clientHeight: height } = element
    const rem = Number.parseFloat(getComputedStyle(document.documentElement).fontSize)
    const known = area.value
    if (width !== known.width || height !== known.height || rem !== known.rem)
      area.value = { width, height, rem }
  }
  // Measure immediately: the observer's first call would delay the lanes by a frame.
  onMounted(measure)
  useResizeObserver(props.scroller, measure)

  /** The cached scroll offset. Reading it from the element would force a layout. */
  const offset = shallowRef({ left: 0, top: 0 })
  function noteOffset() {
    const element = props.scroller()
    // `scrollLeft` is negative in right-to-left layouts.
    if (element) offset.value = { left: Math.abs(element.scrollLeft), top: element.scrollTop }
  }

  /** The lanes in view. */
  const view = computed((former?: { first: number; count: number }) => {
    const { lane, axis } = sizes.value
    const { width, height } = area.value
    const [start, size] = props.rows() ? [offset.value.top, height] : [offset.value.left, width]
    const first = Math.floor(start / lane)
    const count = Math.max(0, Math.ceil((start + size - axis) / lane) - first)
    return former?.first === first && former.count === count ? former : { first, count }
  })

  /** Scrolls no further than needed. */
  function reveal(lane?: number, span?: Span, behavior: ScrollBehavior = 'auto') {
    const element = props.scroller()
    if (!element) return
    const { lane: size, head, axis } = sizes.value
    const [from] = props.hours()
    const along = span && {
      at: (span[0] - from) * perMinute.value,
      size: (span[1] - span[0]) * perMinute.value,
    }
    const across = lane === undefined ? undefined : { at: lane * size, size }
    const { scrollLeft, scrollTop, clientWidth, clientHeight } = element
    const [x, y, besideX, besideY] = props.rows()
      ? [along, across, head, axis]
      : [across, along, axis, head]
    const left = x && fit(x, Math.abs(scrollLeft), clientWidth - besideX)
    const top = y && fit(y, scrollTop, clientHeight - besideY)
    const whole = (offset?: number) =>
      offset && isTouch.value ? Math.ceil(offset / size) * size : offset
    scrollTo(
      props.rows() ? { left, top: whole(top), behavior } : { left: whole(left), top, behavior },
    )
  }

  /** `left` counts from the inline start, also in right-to-left layouts. */
  function scrollTo({ left, ...more }: ScrollToOptions) {
    const element = props.scroller()
    element?.scrollTo({ left: left && isMirrored(element) ? -left : left, ...more })
  }

  /** Snaps to a lane on touch screens. CSS scroll snapping would know only the rendered lanes. */
  function settle() {
    const element = props.scroller()
    if (!element || !isTouch.value) return
    const { scrollLeft, scrollTop, scrollWidth, scrollHeight, clientWidth, clientHeight } = element
    const [offset, last] = props.rows()
      ? [scrollTop, scrollHeight - clientHeight]
      : [Math.abs(scrollLeft), scrollWidth - clientWidth]
    const { lane } = sizes.value
    const start = Math.round(offset / lane) * lane
    if (Math.abs(start - offset) < 1 || offset > last - 1) return
    scrollTo({ [props.rows() ? 'top' : 'left']: start, behavior: 'smooth' })
  }

  return { sizes, perMinute, remPerMinute, view, noteOffset, reveal, scrollTo, settle }
}

function fit({ at, size }: { at: number; size: number }, seen: number, room: number) {
  // Something longer than the view only has to fill half of it.
  const need = size > room ? room / 2 : size
  return Math.max(at + need - room, Math.min(seen, at + size - need))
}
