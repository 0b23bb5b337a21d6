/*
 * Checks the two filters that decide which rules run: one by the rule's type and whether the
 * reservation is deleted, one by groups, services, places and categories.
 */
import { expect, test } from 'vitest'
import { RULE_TYPES } from '@/core/codes'
import type { Rule } from '@/core/records/administratorScript'
import { applicableRules, rulesOfKinds } from './selectRules'

const { SAVE, DELETE } = RULE_TYPES
/**
 * Every case meets this same subject, so only the rule's own ids decide. For example, groups 1 and
 * 3 spare the person because 3 is among 2 and 3.
 */
const subject = {
  reservation: { services: [] as number[], categories: [4] },
  locations: [12],
  groupids: [2, 3],
}

test.each<[string, Partial<Rule>, boolean]>([
  ['is about everything', { services: [], locations: [], categories: [] }, true],
  ['spares a group of the person', { groups: [1, 3] }, false],
  ['spares others', { groups: [1] }, true],
  ['is about a service that the reservation lacks', { services: [7] }, false],
  ['is about one of the places', { locations: [11, 12] }, true],
  ['is about another place', { locations: [11] }, false],
  ['is about one of the categories', { categories: [4] }, true],
])('a rule that %s', (_, rule, isApplicable) => {
  const whole = { id: 1, name: 'Rule', code: '', ruletype: SAVE, ...rule }
  expect(applicableRules([whole], subject)).toEqual(isApplicable ? [whole] : [])
})

test('deleted reservations meet only the rules about deleting, others never do', () => {
  const rules = [SAVE, DELETE].map((ruletype) => ({ id: ruletype, name: '', code: '', ruletype }))
  // Both types are always requested, so a difference in the result comes from `deleted` alone.
  const found = (deleted: boolean) => rulesOfKinds(rules, [SAVE, DELETE], { deleted })
  expect(found(false)).toEqual([rules[0]])
  expect(found(true)).toEqual([rules[1]])
  expect(rulesOfKinds(rules, [DELETE], { deleted: false })).toEqual([])
})
