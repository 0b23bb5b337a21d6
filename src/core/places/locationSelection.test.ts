/*
 * Checks both directions of a group selection on one tree: `expandSelectedGroups` adds what lies
 * below selected groups, and `fullySelectedIds` derives the groups from the selected places.
 */
import { expect, test } from 'vitest'
import { expandSelectedGroups, fullySelectedIds } from './locationSelection'
import type { LocationTreeNode } from './locationTree'

function group(id: number | string, ...items: LocationTreeNode[]): LocationTreeNode {
  return { id, text: String(id), items, locationtype: 2 }
}
function place(id: number): LocationTreeNode {
  return { id, text: String(id), items: [] }
}

const tree = [group('Leeds', group(1, group(2, place(21), place(22)), place(11))), group(3)]

test('a selected group brings everything below it', () => {
  expect(expandSelectedGroups([11, 1], tree)).toEqual({
    selection: [11, 1, 2, 21, 22],
    hasChanged: true,
  })
  expect(expandSelectedGroups([1, 2, 21, 22, 11], tree).hasChanged).toBe(false)
  // Group 3 is empty and 99 is not in the tree; both stay, and nothing is added.
  expect(expandSelectedGroups([3, 99], tree)).toEqual({ selection: [3, 99], hasChanged: false })
})

// Places 21 and 22 fill group 2, which with 11 fills 1 and then Leeds; added numbers come before
// texts.
test.each([
  ['a whole group stays with its places', [2, 21, 22], [2, 21, 22]],
  ['half a group is its selected places', [2, 22], [22]],
  ['a group without any of its places goes', [2], []],
  ['groups count once all below them is selected', [22, 21, 11], [22, 21, 11, 1, 2, 'Leeds']],
  ['what is no longer there goes', [99, 11], [11]],
])('%s', (_, selected, expected) => {
  expect(fullySelectedIds(selected, tree)).toEqual(expected)
})
