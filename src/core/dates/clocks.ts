/**
 * Two ways to hold a time in a `Date`. They look alike but mean different moments, so these types
 * aren't assignable to each other; a plain `Date` is assignable to both.
 */

/** A true moment, the same everywhere. */
export type Instant = Date & { readonly holds?: 'instant' }

/** Its local fields show what the clock of a named zone shows, whatever zone the device is in. */
export type WallClock = Date & { readonly holds?: 'wall clock' }
