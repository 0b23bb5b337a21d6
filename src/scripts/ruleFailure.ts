import type { Rule } from '@/core/records/administratorScript'
import { useIntlStore } from '@/session/intlStore'
import type { Objection } from './prepareRules'

/** Why an action may not go on. */
export interface RuleFailure {
  /**
   * A rule refuses; its script broke; the rules could not be read; or a script keeps silent, which
   * may still change.
   */
  reason: 'refused' | 'broken' | 'unread' | 'silent'
  /** The person may go on all the same. */
  isOptional: boolean
  /** In the person's language. */
  text: string
}

/** To proceed means: with the next rule, with reading once more, or with waiting. */
export type RuleDecision = 'proceed' | 'stop'

/** Decides about a failure. `signal` ends the question when the answer counts no more. */
export type AskAboutRule = (
  failure: RuleFailure,
  signal: AbortSignal,
) => RuleDecision | Promise<RuleDecision>

/** Passes over what people may override, and asks nobody. */
export const passOverOptional: AskAboutRule = ({ isOptional }) => (isOptional ? 'proceed' : 'stop')

export function failureOf({ name, optional }: Rule, { isBroken, text }: Objection): RuleFailure {
  const key = isBroken ? 'common.reservationVM.error-in' : 'mobile.rules.refused'
  return {
    reason: isBroken ? 'broken' : 'refused',
    isOptional: !isBroken && optional === true,
    text: text || useIntlStore().t(key, { name }),
  }
}
