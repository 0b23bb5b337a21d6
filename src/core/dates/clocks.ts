/**
 * Two ways to hold a time in a `Date`. They look alike and mean different moments, so whoever names
 * one of these types can't be given the other; a plain `Date` passes for both.
 */

/** A true moment, the same everywhere. */
export type Instant = Date & { readonly holds?: 'instant' }

/** Its local fields show what the clock of a named zone shows, whatever zone the device is in. */
export type WallClock = Date & { readonly holds?: 'wall clock' }
