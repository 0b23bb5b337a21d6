import { onScopeDispose, ref, shallowRef } from 'vue'
import type { ChatSuggestion } from '@/core/records/chat'
import { askRules } from './askRules'
import { suggestedReservation, withRulesChanges } from './suggestedReservation'

/** Runs the rules on one suggestion after another, until enough have passed. */
export function useCheckedSuggestions() {
  /** In the order in which they passed, the best first. */
  const passed = shallowRef<ChatSuggestion[]>([])
  const state = ref<'checking' | 'done' | 'failed'>('done')
  let waiting: ChatSuggestion[] = []
  let limit = 0
  let run = new AbortController()
  onScopeDispose(() => run.abort())

  async function check({ signal }: AbortController) {
    state.value = 'checking'
    while (passed.value.length < limit) {
      const [next, ...others] = waiting
      if (!next) break
      const reservation = suggestedReservation(next)
      const { outcome } = await askRules(reservation, signal)
      if (signal.aborted) return
      if (outcome === 'unknown') {
        state.value = 'failed'
        return
      }
      waiting = others
      if (outcome === 'passed')
        passed.value = [...passed.value, withRulesChanges(next, reservation)]
    }
    state.value = 'done'
  }

  function startOver(suggestions: readonly ChatSuggestion[], wanted: number) {
    run.abort()
    run = new AbortController()
    // The sort is stable: equal weights keep the server's order.
    waiting = suggestions.toSorted((a, b) => b.w - a.w)
    limit = wanted
    passed.value = []
    void check(run)
  }

  function want(more: number) {
    if (more <= limit) return
    limit = more
    if (state.value === 'done') void check(run)
  }

  return { passed, state, startOver, want, retry: () => void check(run) }
}
