import { onScopeDispose, shallowReactive, watch } from 'vue'

/** Milliseconds without a change of the visible lanes before placeholders are filled in. */
const PAUSE = 100
/** Events rendered per frame, to keep frames short. */
const STEP = 4

/**
 * Progressive rendering: lanes show placeholders during fast scrolling, then are filled in one
 * after the other, a few events per frame.
 */
export function useUnhurriedLanes(
  shown: () => readonly number[],
  /** Visible lanes are filled before the overscan lanes. */
  isInView: (lane: number) => boolean,
  eventCount: (lane: number) => number,
) {
  /** Per lane, how many of its first events are fully rendered. */
  const whole = shallowReactive(new Map<number, number>())
  let scrolledAt = -Infinity
  let timer = 0
  let frame = 0

  function rest() {
    clearTimeout(timer)
    cancelAnimationFrame(frame)
  }

  function fillNext() {
    const left = shown().filter((lane) => whole.get(lane) !== Infinity)
    const next = left.find(isInView) ?? left[0]
    if (next === undefined) return
    const count = (whole.get(next) ?? 0) + STEP
    whole.set(next, count < eventCount(next) ? count : Infinity)
    frame = requestAnimationFrame(fillNext)
  }

  watch(
    shown,
    (lanes) => {
      rest()
      for (const lane of whole.keys()) if (!lanes.includes(lane)) whole.delete(lane)
      const isFlying = performance.now() - scrolledAt < 2 * PAUSE
      if (!isFlying) for (const lane of lanes) if (isInView(lane)) whole.set(lane, Infinity)
      timer = window.setTimeout(fillNext, PAUSE)
    },
    { immediate: true },
  )
  onScopeDispose(rest)

  return { whole, noteScroll: () => (scrolledAt = performance.now()) }
}
