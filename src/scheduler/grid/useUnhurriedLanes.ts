import { onScopeDispose, shallowReactive, watch } from 'vue'

/** Until scrolling has been slower than a lane in this time, nobody can read, in milliseconds. */
const PAUSE = 50

/**
 * Which of the lanes on screen are drawn whole. What flies past shows only where something stands;
 * once it slows down, one lane after the other is filled in.
 */
export function useUnhurriedLanes(
  shown: () => readonly number[],
  /** The others are there for the next scrolling. */
  isInView: (lane: number) => boolean,
) {
  const whole = shallowReactive(new Set<number>())
  let scrolledAt = -Infinity
  let timer = 0
  let frame = 0

  function rest() {
    clearTimeout(timer)
    cancelAnimationFrame(frame)
  }

  function fillNext() {
    const next = shown().find((lane) => !whole.has(lane))
    if (next === undefined) return
    whole.add(next)
    frame = requestAnimationFrame(fillNext)
  }

  watch(
    shown,
    (lanes) => {
      rest()
      for (const lane of whole) if (!lanes.includes(lane)) whole.delete(lane)
      if (performance.now() - scrolledAt < 2 * PAUSE) timer = window.setTimeout(fillNext, PAUSE)
      else {
        for (const lane of lanes) if (isInView(lane)) whole.add(lane)
        timer = window.setTimeout(fillNext, PAUSE)
      }
    },
    { immediate: true },
  )
  onScopeDispose(rest)

  return { whole, noteScroll: () => (scrolledAt = performance.now()) }
}
