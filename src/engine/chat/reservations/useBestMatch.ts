import { computed, ref } from 'vue'
import { getChatReservationSuggestions, getChatSuggestionContext } from '@/core/endpoints/chats'
import type { ChatContext, ChatSuggestion } from '@/core/records/chat'
import { useCheckedSuggestions } from './useCheckedSuggestions'

/**
 * Looks for a place that fits the answers so far, while people are still being asked. Whoever takes it
 * is spared the other questions.
 */
export function useBestMatch(onTake: (answers: Partial<ChatContext>) => void) {
  const { passed, state, startOver } = useCheckedSuggestions()
  const isReading = ref(false)
  const isTaking = ref(false)
  const hasFailed = ref(false)
  let lastAsked = 0

  /** What was found for former answers no longer fits. */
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
      // The next answer asks again.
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
      // Without them the chat would go on as if somebody had answered.
      if (!answers) throw new Error('No answers came with the match')
      // Another answer was given meanwhile.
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
