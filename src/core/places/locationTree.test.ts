/*
 * Checks that `buildLocationTree` nests rows by their direct parent in any order, and puts
 * parentless rows with an address under groups made from its levels. Trees are compared as nested
 * ids.
 */
import { expect, test } from 'vitest'
import { buildLocationTree, type LocationTreeNode, type LocationTreeRow } from './locationTree'
import type { CompoundAddress } from '../records/places/location'

function row(id: number, pids: number[] = [], co: CompoundAddress | null = null): LocationTreeRow {
  return { id, name: `Place ${id}`, locationtype: pids.length ? 1 : 2, pids, co, resourcetypes: [] }
}

/** The tree as nested ids. */
function ids(nodes: LocationTreeNode[]): unknown[] {
  return nodes.map(({ id, items }) => (items.length ? { [id]: ids(items) } : id))
}

test('builds the same tree from rows in any order, without lost branches', () => {
  // Row 4 is left out of the tree, since its parent 99 never comes.
  const rows = [row(1), row(2, [1]), row(3, [2, 1]), row(4, [99])]
  expect(ids(buildLocationTree(rows))).toEqual([{ 1: [{ 2: [3] }] }])
  expect(ids(buildLocationTree(rows.toReversed()))).toEqual([{ 1: [{ 2: [3] }] }])
})

test('groups locations without a parent by their address', () => {
  const london = { p1: 'UK', p2: 'London' }
  const rows = [
    row(1, [], london),
    row(2, [], { p1: 'UK', p2: 'Leeds' }),
    row(3, [], { p3: 'Paris' }),
    row(4, [], { p1: 'UK', p4: 'London' }),
    row(5, [], { a: 'Somewhere' }),
  ]
  const tree = buildLocationTree(rows)
  // Skipped levels leave no trace in the path, so London as `p2` or `p4` gives the same group; row
  // 5 has no level and stays at the top.
  expect(ids(tree)).toEqual([{ UK: [{ UKLondon: [1, 4] }, { UKLeeds: [2] }] }, { Paris: [3] }, 5])
  expect(tree[0]?.items[0]).toMatchObject({ text: 'London', locationtype: 2 })
  expect(london).toEqual({ p1: 'UK', p2: 'London' })
})
