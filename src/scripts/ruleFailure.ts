import type { Rule } from '@/core/records/administratorScript'
import { useIntlStore } from '@/session/intlStore'
import type { Objection } from './prepareRules'

/** Why an action may not go on. */
export interface RuleFailure {
  /**
   * A rule refused; its script threw; the rules couldn't be loaded; or there is no result in time,
   * though one may still come.
   */
  reason: 'refused' | 'broken' | 'unread' | 'silent'
  /** The person may go on all the same. */
  isOptional: boolean
  /** In the person's language. */
  text: string
}

/** `proceed` runs the next rule, retries the load or keeps waiting, depending on the reason. */
export type RuleDecision = 'proceed' | 'stop'

/** Decides how to handle a failure. `signal` aborts when the decision is no longer needed. */
export type AskAboutRule = (
  failure: RuleFailure,
  signal: AbortSignal,
) => RuleDecision | Promise<RuleDecision>

/** Proceeds after optional failures and stops at all others, without asking the user. */
export const passOverOptional: AskAboutRule = ({ isOptional }) => (isOptional ? 'proceed' : 'stop')

export function failureOf({ name, optional }: Rule, { isBroken, text }: Objection): RuleFailure {
  const key = isBroken ? 'common.reservationVM.error-in' : 'mobile.rules.refused'
  return {
    reason: isBroken ? 'broken' : 'refused',
    isOptional: !isBroken && optional === true,
    text: text || useIntlStore().t(key, { name }),
  }
}
