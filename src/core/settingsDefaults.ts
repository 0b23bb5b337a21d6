/** What holds where neither the person nor the organisation has set anything. */

export const DEFAULT_PASSWORD_COMPLEXITY = 3
export const DEFAULT_PASSWORD_MIN_LENGTH = 8

/** Step of the booking time grid, in minutes. */
export const DEFAULT_TIME_INTERVAL_RESOLUTION = 15

/** The live view's timing, in milliseconds. */
export const liveViewConfig = {
  /** Pause between two refreshes. */
  pullingFreq: 60_000,
  /** Age at which everything is loaded anew, and the span for which availability is read. */
  maxCacheDuration: 300_000,
} as const
