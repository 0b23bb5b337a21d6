/*
 * Runs sets of rules through `runRules` against a fake server answer and checks which scripts ran,
 * what was asked and how the run ended. The scripts leave letters in the subject, so its final
 * text shows which of them ran and in what order.
 */
import { expect, test, vi } from 'vitest'
import { RULE_TYPES, type RuleType } from '@/core/codes'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { serve } from '@/core/testing'
import { passOverOptional, type RuleFailure } from './ruleFailure'
import { runRules } from './runRules'

const { SAVE, INLINE, CHECKIN } = RULE_TYPES
const start = new Date(2026, 4, 6, 9)

function makeReservation() {
  return toTrackedReservation({ startdate: start, enddate: start, subject: '' })
}

/**
 * The given fields come last and so override the default type. Without `optional` a rule is
 * binding, and its failure ends the run under `passOverOptional`.
 */
function serveRules(...rules: { code: string; ruletype?: RuleType; optional?: boolean }[]) {
  serve(
    'GetEnabledRules',
    rules.map((rule, id) => ({ id, name: `Rule ${id}`, ruletype: INLINE, ...rule })),
  )
}

test('rules of several kinds run in the order of the server, until one stops the run', async () => {
  const note = (text: string) =>
    `reservation.set('subject', reservation.get('subject') + '${text}')`
  serveRules(
    { code: `${note('a')}; exec()`, ruletype: SAVE },
    { code: `${note('b')}; exec('Look')`, optional: true },
    { code: `${note('c')}; exec()`, ruletype: CHECKIN },
    { code: `${note('d')}; exec('Never')` },
    { code: `${note('e')}; exec()` },
  )
  const seen: RuleFailure[] = []
  const reservation = makeReservation()
  const outcome = await runRules(reservation, [], [SAVE, INLINE], (failure, signal) => {
    seen.push(failure)
    return passOverOptional(failure, signal)
  })
  expect(outcome).toBe('stopped')
  expect(seen.map(({ text }) => text)).toEqual(['Look', 'Never'])
  // `c` is missing since check-in rules weren't requested, and `e` since the failure of `d` ended
  // the run. The letters add up only because each script reads what the one before has written.
  expect(reservation.subject).toBe('abd')

  // A function picks from all rules, whatever their type. Here it keeps just the first, which
  // passes.
  const onlyFirst = await runRules(reservation, [], (rules) => rules.slice(0, 1), passOverOptional)
  expect(onlyFirst).toBe('passed')
})

test('a run can be ended from outside, also while it asks', async () => {
  serveRules({ code: 'exec(true)' })
  const end = new AbortController()
  // This answer never arrives, so the run can end only through the signal.
  const ask = vi.fn(() => new Promise<never>(() => {}))
  const outcome = runRules(makeReservation(), [], [INLINE], ask, end.signal)
  // Aborting before the question is open would test an earlier exit from the run.
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())
  end.abort()
  expect(await outcome).toBe('stopped')
})
