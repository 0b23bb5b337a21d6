const resets = new Map<string, () => void>()

/** Registers the function that clears a service's cache, under the service's name. */
export function onCacheReset(service: string, reset: () => void) {
  resets.set(service, reset)
}

/** Clears the named services' caches in that order; unregistered names are skipped. */
export function resetCaches(services: readonly string[]) {
  for (const service of services) {
    try {
      resets.get(service)?.()
    } catch (error) {
      // Carry on, so that the other caches don't keep the user's data.
      console.error(`The cache of “${service}” could not be emptied`, error)
    }
  }
}
