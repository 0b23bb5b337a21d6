import { computed } from 'vue'
import { useIntlStore } from '@/session/intlStore'
import { statusTextKey } from '@/work-status/statusTextKey'
import { usePresence } from './usePresence'

/** Where a person works, and how that is said in a list. */
export function useWhereabouts(question: Parameters<typeof usePresence>[0]) {
  const presence = usePresence(question)

  /** It keeps its place until it is known, so that the name stays where it is. */
  const statusText = computed(() => {
    if (!presence.value && question().userid) return '\u00a0'
    const key = statusTextKey(presence.value?.status)
    return key && useIntlStore().t(key)
  })

  return { presence, statusText }
}
