const resets = new Map<string, () => void>()

/** A service with a cache says here, under its own name, how that is emptied. */
export function onCacheReset(service: string, reset: () => void) {
  resets.set(service, reset)
}

/** Empties the caches of the named services in that order; those not in use have nothing to empty. */
export function resetCaches(services: readonly string[]) {
  for (const service of services) {
    try {
      resets.get(service)?.()
    } catch (error) {
      // The others must not keep a person's data because of it.
      console.error(`The cache of “${service}” could not be emptied`, error)
    }
  }
}
