/*
 * Wraps a search state machine in reactive values for a template. Typed text goes both into `text`
 * and to the machine as a SEARCH event, and the machine's snapshot then drives the results, the
 * flags and the status line. A missing result counts as empty.
 */
import { useMachine } from '@xstate/vue'
import { computed, proxyRefs, ref } from 'vue'
import { useIntlStore } from '@/session/intlStore'
import { chatSearchMachine, type Load } from './chatSearchMachine'

export type ChatSearch = Omit<ReturnType<typeof useChatSearch>, 'found'>

/** A search in one of the chat's panels. */
export function useChatSearch<Found>(load: Load<Found>, isEmpty: (found: Found) => boolean) {
  const { t } = useIntlStore()
  const { snapshot, send } = useMachine(chatSearchMachine(load))
  const text = ref('')
  const found = computed(() => snapshot.value.context.data)
  const isSearching = computed(
    () => snapshot.value.matches('debouncing') || snapshot.value.matches('loading'),
  )
  const hasFailed = computed(() => snapshot.value.matches('failure'))
  const heading = computed(() => t('common.results-for-string', { string: text.value }))

  return proxyRefs({
    text,
    /** Undefined until the first result, then kept until the next one arrives. */
    found,
    isEmpty: computed(() => !found.value || isEmpty(found.value)),
    isSearching,
    hasFailed,
    heading,
    /** For screen readers. */
    status: computed(() => {
      // Stays silent while a search runs or has failed, because `found` may still hold the results
      // of the previous text, which would be announced under the new one.
      if (!text.value.trim() || isSearching.value || hasFailed.value) return ''
      return !found.value || isEmpty(found.value) ? t('common.no-results') : heading.value
    }),
    search(typed: string) {
      text.value = typed
      send({ type: 'SEARCH', input: typed })
    },
    more: () => send({ type: 'MORE' }),
    retry: () => send({ type: 'RETRY' }),
  })
}
