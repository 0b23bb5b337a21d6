/** Defaults for settings that neither the user nor the organisation has set. */

export const DEFAULT_PASSWORD_COMPLEXITY = 3
export const DEFAULT_PASSWORD_MIN_LENGTH = 8

/** Step of the booking time grid, in minutes. */
export const DEFAULT_TIME_INTERVAL_RESOLUTION = 15
