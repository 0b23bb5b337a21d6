import { computed } from 'vue'
import { useIntlStore } from '@/session/intlStore'
import { statusTextKey } from '@/work-status/statusTextKey'
import { usePresence } from './usePresence'

/** A person's work status, and its text for a list row. */
export function useWhereabouts(question: Parameters<typeof usePresence>[0]) {
  const presence = usePresence(question)

  /** A non-breaking space while loading, so that the name above it doesn't shift. */
  const statusText = computed(() => {
    if (!presence.value && question().userid) return '\u00a0'
    const key = statusTextKey(presence.value?.status)
    return key && useIntlStore().t(key)
  })

  return { presence, statusText }
}
