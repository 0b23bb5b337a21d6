import { onUnmounted, ref, shallowRef } from 'vue'
import { useIntlStore } from '@/session/intlStore'
import { runChatCode } from './runChatCode'
import { useChat } from './useChat'

interface Ends {
  onResult: (result: unknown) => void
  onFailure: (failure: { message: string }) => void
}

/**
 * Runs code of a chat as long as the component is there. It runs once: answers that change meanwhile
 * start nothing anew.
 */
export function useChatCode(code: string, { onResult, onFailure }: Ends) {
  const { t } = useIntlStore()
  const chat = useChat()
  const state = ref<'running' | 'done' | 'failed'>('running')
  const result = shallowRef<unknown>()
  const message = ref('')
  const end = new AbortController()
  onUnmounted(() => end.abort())

  async function run() {
    state.value = 'running'
    try {
      result.value = await runChatCode(code, chat.context, end.signal)
      if (end.signal.aborted) return
      state.value = 'done'
      onResult(result.value)
    } catch (error) {
      if (end.signal.aborted) return
      console.warn('Code of the chat has failed', error)
      const failure = reportedIn(error)
      message.value =
        typeof failure.message === 'string' ? failure.message : t('mobile.chat.code-failed')
      state.value = 'failed'
      onFailure({ ...failure, message: message.value })
    }
  }
  void run()

  return { state, result, message, run }
}

/** All that a script has reported of its failure, as a record: later scripts may read any of it. */
function reportedIn(error: unknown): Record<string, unknown> {
  // The browser's own words tell people nothing.
  if (error instanceof Error) return {}
  return error && typeof error === 'object' && !Array.isArray(error) ? { ...error } : { error }
}
