import { onScopeDispose, shallowReactive, watch } from 'vue'

/** Until scrolling has been slower than a lane in this time, nobody can read, in milliseconds. */
const PAUSE = 100
/** So many more events are drawn whole with each frame, so that none takes long. */
const STEP = 4

/**
 * Which of the lanes on screen are drawn whole. What flies past shows only where something stands;
 * once it slows down, one lane after the other is filled in, a few events at a time.
 */
export function useUnhurriedLanes(
  shown: () => readonly number[],
  /** The others are there for the next scrolling. */
  isInView: (lane: number) => boolean,
  eventCount: (lane: number) => number,
) {
  /** How many events of each lane, from the first, are drawn whole. */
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
