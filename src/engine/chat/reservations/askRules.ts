import { RULE_TYPES, type RuleType } from '@/core/codes'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { runRules } from '@/scripts/runRules'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'

/** `unknown` means that the rules couldn't be run. `text` is the reason for a refusal. */
export type RulesAnswer = { outcome: 'passed' | 'unknown' } | { outcome: 'refused'; text: string }

/** Runs the administrators' mandatory rules without dialogs. They may mutate `reservation`. */
export async function askRules(
  reservation: ReservationOccurrence,
  signal: AbortSignal,
  isSaved = false,
): Promise<RulesAnswer> {
  const { excludedRules } = useFeatureFlagsStore()
  const kinds: RuleType[] = isSaved ? [RULE_TYPES.INLINE, RULE_TYPES.SAVE] : [RULE_TYPES.INLINE]
  let answer: RulesAnswer = { outcome: 'unknown' }
  const end = await runRules(
    reservation,
    reservation.locations,
    (rules) =>
      rules.filter(
        ({ id, ruletype, optional }) =>
          kinds.includes(ruletype) && !optional && !excludedRules.map(String).includes(String(id)),
      ),
    ({ reason, text }) => {
      if (reason === 'refused' || reason === 'broken') answer = { outcome: 'refused', text }
      return 'stop'
    },
    signal,
  )
  return end === 'passed' ? { outcome: 'passed' } : answer
}
