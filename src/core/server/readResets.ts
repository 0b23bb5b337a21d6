import { onCacheReset } from '../caches/cacheResets'

const resets: { reset: () => void; outlivesSession: boolean }[] = []

/** Reads that keep or gather answers say here how they are emptied. */
export function onReadReset(reset: () => void, outlivesSession = false) {
  resets.push({ reset, outlivesSession })
}

/** Tests also begin without what outlives a session. */
export function resetReads({ all = false } = {}) {
  for (const { reset, outlivesSession } of resets) if (all || !outlivesSession) reset()
}

onCacheReset('server-reads', resetReads)
