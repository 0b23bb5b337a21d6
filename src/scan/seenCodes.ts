/** How long a code is ignored after it was followed, in milliseconds. */
const REST = 15_000
/** The same after a failure. */
const REST_AFTER_FAILURE = 3_000

/** Keeps a code that stays in front of the camera from being followed again and again. */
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
    /** Restarts the wait when a panel closes, so that the same code doesn't reopen it at once. */
    restAgain: () => rest(REST),
    tryAgainSoon: () => rest(REST_AFTER_FAILURE),
  }
}
