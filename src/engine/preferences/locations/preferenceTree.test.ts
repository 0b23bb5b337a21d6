/*
 * Checks the functions on a location tree against one small sample: setting a preference, counting
 * and listing it, searching, and turning the tree into records to save. The tests share the `tree`
 * below, which works because `withPreference` returns new nodes instead of changing the given
 * ones.
 */
import { expect, test } from 'vitest'
import type { LocationPreferenceNode } from '@/core/records/automaticBooking'
import {
  countPreference,
  filterLocations,
  isMixed,
  locationsOfType,
  toStoredPreferences,
  withPreference,
} from './preferenceTree'

function node(
  locationId: number,
  address: string,
  type: number | null = 0,
  children: LocationPreferenceNode[] = [],
): LocationPreferenceNode {
  return { locationId, address, type, hasChildren: children.length > 0, children }
}

/**
 * "Abroad" has the id 0 and no type, which makes it a heading: it is never counted as a preference
 * and never stored, but its child "Loft" is.
 */
const tree = [
  node(1, 'House', 0, [
    node(2, 'Floor 1', 0),
    node(3, 'Floor 2', 0, [node(4, 'Quiet zone'), node(5, 'Studio')]),
  ]),
  node(0, 'Abroad', null, [node(6, 'Loft')]),
]
const entries = tree.map((node) => ({ node, parents: [] }))
const names = (found: { node: LocationPreferenceNode }[]) => found.map(({ node }) => node.address)

test('a choice passes down to all below, and is counted, listed once and told as mixed above', () => {
  const chosen = withPreference(tree, 3, 1)
  // House, Floor 1 and Loft keep 0, while Floor 2 passes 1 on to its two children. "Abroad" has
  // the type null and is in none of the counts.
  expect([0, 1, 2].map((type) => countPreference(chosen, type))).toEqual([3, 3, 0])
  expect(locationsOfType(chosen, 1)).toMatchObject([
    { node: { address: 'Floor 2' }, parents: ['House'] },
  ])
  // House is mixed because its floors now have 0 and 1; "Abroad" has a single child, which has no
  // sibling to differ from.
  expect(chosen.map(isMixed)).toEqual([true, false])
  // The original tree is not mutated.
  expect(countPreference(tree, 1)).toBe(0)
  // A single floor that differs from its building alone is not mixed.
  expect(isMixed(node(1, 'House', 0, [node(2, 'Floor', 2)]))).toBe(false)
})

test('a search keeps the way to what fits, or all below what fits itself', () => {
  const find = (text: string) => filterLocations(entries, text)
  expect(names(find(' '))).toEqual(['House', 'Abroad'])
  expect(find('STUDIO')).toMatchObject([
    { node: { children: [{ address: 'Floor 2', children: [{ address: 'Studio' }] }] } },
  ])
  // Only the building's own name matches, so it keeps both floors although neither contains the
  // text.
  expect(find('house')[0]?.node.children).toHaveLength(2)
  expect(find('nowhere')).toEqual([])
})

test('stored are all places of the tree, no headings, and what lies beyond it', () => {
  const stored = [
    { locationid: 2, type: 2 },
    { locationid: 99, type: 1 },
  ]
  // Location 2 is in the tree, so its stored entry gives way to the tree's and isn't listed twice.
  // Location 99 is unknown to the tree and follows at the end.
  expect(toStoredPreferences(withPreference(tree, 1, 2), stored)).toEqual([
    ...[1, 2, 3, 4, 5].map((locationid) => ({ locationid, type: 2 })),
    { locationid: 6, type: 0 },
    { locationid: 99, type: 1 },
  ])
})
