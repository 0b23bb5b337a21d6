/** How long a code is left alone after it was followed, in milliseconds. */
const REST = 15_000
/** The same after it didn't work out. */
const REST_AFTER_FAILURE = 3_000

/** Keeps a code that stays before the camera from being followed again and again. */
export function createSeenCodes() {
  let last: { text: string; until: number } | undefined

  function rest(time: number) {
    if (last) last.until = Date.now() + time
  }

  return {
    isNew(text: string) {
      if (last?.text === text && Date.now() <= last.until) return false
      last = { text, until: Date.now() + REST }
      return true
    },
    /** Whoever comes back from reading what a code stood for doesn't want it anew. */
    restAgain: () => rest(REST),
    tryAgainSoon: () => rest(REST_AFTER_FAILURE),
  }
}
