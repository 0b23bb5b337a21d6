import { computed, ref } from 'vue'
import { getChatReservationSuggestions, getChatSuggestionContext } from '@/core/endpoints/chats'
import type { ChatContext, ChatSuggestion } from '@/core/records/chat'
import { useCheckedSuggestions } from './useCheckedSuggestions'

/** Fetches the best match for the answers so far. Taking it skips the remaining questions. */
export function useBestMatch(onTake: (answers: Partial<ChatContext>) => void) {
  const { passed, state, startOver } = useCheckedSuggestions()
  const isReading = ref(false)
  const isTaking = ref(false)
  const hasFailed = ref(false)
  let lastAsked = 0

  /** Drops the match and any pending request, since the answers have changed. */
  function forget() {
    lastAsked++
    isReading.value = false
    hasFailed.value = false
    startOver([], 1)
  }

  async function find(instanceId: string, path: string) {
    const asked = ++lastAsked
    isReading.value = true
    try {
      const { suggestions = [] } = (await getChatReservationSuggestions(instanceId, path)) ?? {}
      if (asked === lastAsked) startOver(suggestions, 1)
    } catch (error) {
      // Not shown to the user: the next answer triggers another request.
      console.warn('No suggestions could be read', error)
    } finally {
      if (asked === lastAsked) isReading.value = false
    }
  }

  async function take(instanceId: string, match: ChatSuggestion) {
    if (isTaking.value) return
    const asked = lastAsked
    isTaking.value = true
    hasFailed.value = false
    try {
      const answers = await getChatSuggestionContext(instanceId, match)
      // An empty response would fast-forward the chat without its answers.
      if (!answers) throw new Error('No answers came with the match')
      // Ignore the response if the answers have changed meanwhile.
      if (asked === lastAsked) onTake({ ...match, ...answers })
    } catch (error) {
      console.error(error)
      hasFailed.value = asked === lastAsked
    } finally {
      isTaking.value = false
    }
  }

  return {
    match: computed(() => passed.value[0]),
    isBusy: computed(() => isReading.value || isTaking.value || state.value === 'checking'),
    /** The match couldn't be taken. */
    hasFailed,
    forget,
    find,
    take,
  }
}
