import { onUnmounted, ref, shallowRef } from 'vue'
import { useIntlStore } from '@/session/intlStore'
import { runChatCode } from './runChatCode'
import { useChat } from './useChat'

interface Ends {
  onResult: (result: unknown) => void
  onFailure: (failure: { message: string }) => void
}

/** Runs a chat's script once, and aborts it on unmount. Changes of the context don't rerun it. */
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

/** A script's error as a plain record. All fields are kept, since later scripts may read them. */
function reportedIn(error: unknown): Record<string, unknown> {
  // The message of a runtime error is of no use to the user.
  if (error instanceof Error) return {}
  return error && typeof error === 'object' && !Array.isArray(error) ? { ...error } : { error }
}
