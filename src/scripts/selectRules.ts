import { RULE_TYPES, type RuleType } from '@/core/codes'
import type { Rule } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** Filters by rule type. Deleted reservations get only delete rules; others never get those. */
export function rulesOfKinds(
  rules: readonly Rule[],
  kinds: readonly RuleType[],
  { deleted }: Pick<ReservationOccurrence, 'deleted'>,
) {
  return rules.filter(
    ({ ruletype }) =>
      kinds.includes(ruletype) && (ruletype === RULE_TYPES.DELETE) === Boolean(deleted),
  )
}

interface RuleSubject {
  reservation: Pick<ReservationOccurrence, 'services' | 'categories'>
  /** The places that the reservation is tested for. */
  locations: readonly number[]
  /** The acting user's groups. */
  groupids: readonly number[]
}

/** Drops rules that exempt the user's groups or target other services, places or categories. */
export function applicableRules(rules: readonly Rule[], subject: RuleSubject) {
  const { reservation, locations, groupids } = subject
  return rules.filter(
    (rule) =>
      !rule.groups?.some((id) => groupids.includes(id)) &&
      concerns(rule.services, reservation.services) &&
      concerns(rule.locations, locations) &&
      concerns(rule.categories, reservation.categories),
  )
}

/** A rule without ids applies to everything. */
function concerns(ids: readonly number[] = [], present: readonly number[] = []) {
  return !ids.length || ids.some((id) => present.includes(id))
}
