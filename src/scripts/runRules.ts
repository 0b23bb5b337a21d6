import type { RuleType } from '@/core/codes'
import { getRules } from '@/core/endpoints/rules'
import { fetchCode } from '@/core/fetchCode'
import type { Rule } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useIntlStore } from '@/session/intlStore'
import { failureOf, type AskAboutRule, type RuleFailure } from './ruleFailure'
import { applicableRules, rulesOfKinds } from './selectRules'

/** Milliseconds without a result before the user is offered to cancel. */
const PATIENCE = 30_000

/**
 * Runs the administrators' rules, one after another, to check whether an action on a reservation is
 * allowed. They may also change it, so pass a copy where that isn't wanted.
 *
 * @param locations the places to test it for; usually its own
 * @param kinds the rule types to run, or a function that picks from all rules
 * @param ask decides how to handle each failure
 * @param ended stops the run; a running script continues, but its result is ignored
 */
export async function runRules(
  reservation: ReservationOccurrence,
  locations: readonly number[],
  kinds: readonly RuleType[] | ((rules: readonly Rule[]) => readonly Rule[]),
  ask: AskAboutRule,
  ended?: AbortSignal,
): Promise<'passed' | 'stopped'> {
  const { t } = useIntlStore()
  const run = new AbortController()
  const { signal } = run
  const stopped = new Promise<undefined>((resolve) => {
    signal.addEventListener('abort', () => resolve(undefined), { once: true })
  })
  ended?.addEventListener('abort', () => run.abort(), { once: true, signal })
  if (ended?.aborted) run.abort()

  /** Awaits `work`, offering to cancel after `PATIENCE`. Undefined if the run is stopped. */
  async function answerOf<Answer>(work: Promise<Answer>) {
    const question = new AbortController()
    const patience = setTimeout(async () => {
      const text = t('mobile.rules.silent')
      const decision = await ask({ reason: 'silent', isOptional: false, text }, question.signal)
      if (decision === 'stop' && !question.signal.aborted) run.abort()
    }, PATIENCE)
    const answer = await Promise.race([work, stopped])
    clearTimeout(patience)
    question.abort()
    return signal.aborted ? undefined : answer
  }

  async function mayGoOn(failure: RuleFailure) {
    if (signal.aborted) return false
    const decision = await Promise.race([ask(failure, signal), stopped])
    return decision === 'proceed' && !signal.aborted
  }

  async function prepare() {
    const all = await getRules()
    if (!all) throw new Error('The rules could not be read')
    const candidates =
      typeof kinds === 'function' ? kinds(all) : rulesOfKinds(all, kinds, reservation)
    const { groupids } = useAuthkitStore()
    const rules = applicableRules(candidates, { reservation, locations, groupids })
    if (!rules.length) return []
    const { prepareRules } = await fetchCode(() => import('./prepareRules'))
    return prepareRules({ rules, reservation, locations })
  }

  const read = () => answerOf(prepare().catch(console.error))
  let rules = await read()
  while (!rules) {
    const text = t('mobile.rules.unread')
    if (!(await mayGoOn({ reason: 'unread', isOptional: false, text }))) return 'stopped'
    rules = await read()
  }
  for (const { rule, judge } of rules) {
    const objection = await answerOf(judge())
    if (signal.aborted) return 'stopped'
    if (objection && !(await mayGoOn(failureOf(rule, objection)))) return 'stopped'
  }
  return 'passed'
}
