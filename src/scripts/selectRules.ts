import { RULE_TYPES, type RuleType } from '@/core/codes'
import type { Rule } from '@/core/records/administratorScript'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** Deleted reservations meet only rules about deleting, others all but those. */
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
  /** The groups of whoever acts. */
  groupids: readonly number[]
}

/** Leaves out the rules that spare this person or are about something else. */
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

/** A rule without ids is about everything. */
function concerns(ids: readonly number[] = [], present: readonly number[] = []) {
  return !ids.length || ids.some((id) => present.includes(id))
}
