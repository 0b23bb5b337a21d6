import { onCacheReset } from '../caches/cacheResets'

const resets: { reset: () => void; outlivesSession: boolean }[] = []

/** Registers the reset function of a cached or batched read. */
export function onReadReset(reset: () => void, outlivesSession = false) {
  resets.push({ reset, outlivesSession })
}

/** `all` also clears the caches that outlive a session; tests use it. */
export function resetReads({ all = false } = {}) {
  for (const { reset, outlivesSession } of resets) if (all || !outlivesSession) reset()
}

onCacheReset('server-reads', resetReads)
