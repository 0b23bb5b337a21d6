/*
 * Keeps at most one open question for a dialog. A newer question replaces the one shown, and the
 * promise of `ask` settles only through `decide`.
 */
import { shallowRef } from 'vue'
import type { RuleDecision, RuleFailure } from './ruleFailure'

interface RuleQuestion {
  id: number
  failure: RuleFailure
  decide: (decision: RuleDecision) => void
}

/** Asks the user how to handle a rule failure; render `question` with a `RuleDialog`. */
export function useRuleQuestion() {
  const question = shallowRef<RuleQuestion>()
  let count = 0

  function ask(failure: RuleFailure, signal: AbortSignal) {
    return new Promise<RuleDecision>((resolve) => {
      const id = ++count
      function close() {
        // An older question may be closed late and must not remove its successor.
        if (question.value?.id === id) question.value = undefined
      }
      function decide(decision: RuleDecision) {
        close()
        resolve(decision)
      }
      question.value = { id, failure, decide }
      // An abort only hides the question. Its promise stays pending, so callers must watch the
      // signal themselves.
      signal.addEventListener('abort', close, { once: true })
    })
  }

  return { question, ask }
}
