import { LOCATION_SELECTION, LOCATION_TYPES, type LocationSelection } from '../codes'
import type { FastLocation } from './fastLocation'
import { buildLocationTree, type LocationTreeNode } from './locationTree'

type Id = LocationTreeNode['id']

/** The tree of groups and of the locations with one of `resourcetypes`; all if that is empty. */
export function treeOfTypes(
  rows: readonly FastLocation[],
  resourcetypes: readonly number[],
  isHidden: (row: FastLocation) => boolean = () => false,
): LocationTreeNode[] {
  const isOfType = (row: FastLocation) =>
    !resourcetypes.length ||
    row.locationtype === LOCATION_TYPES.GROUP ||
    row.resourcetypes.some((type) => resourcetypes.includes(type))
  return buildLocationTree(rows.filter((row) => isOfType(row) && !isHidden(row)))
}

/** Adds everything below the selected groups; the given ids stay in front. */
export function expandSelectedGroups(
  selected: readonly Id[],
  nodes: readonly LocationTreeNode[],
): { selection: Id[]; hasChanged: boolean } {
  const given = new Set(selected)
  const selection = new Set(selected)
  const visit = (level: readonly LocationTreeNode[], isInside: boolean) => {
    for (const { id, items, locationtype } of level) {
      if (isInside) selection.add(id)
      const isGroup = locationtype === LOCATION_TYPES.GROUP
      visit(items, isInside || (isGroup && given.has(id)))
    }
  }
  visit(nodes, false)
  return { selection: Array.from(selection), hasChanged: selection.size > given.size }
}

/**
 * Fills `states` with how much of each node's branch is selected, children first, and returns the
 * same for `nodes` as a whole. A node with children takes its state from them alone.
 */
export function computeSelectionState(
  states: Map<Id, LocationSelection>,
  nodes: readonly LocationTreeNode[],
  selected: ReadonlySet<Id>,
): 'all' | 'some' | 'none' {
  const { FULL, PARTIAL, NONE } = LOCATION_SELECTION
  const stateOfBranch = { all: FULL, some: PARTIAL, none: NONE }
  const level = nodes.map(({ id, items }) => {
    const branch = computeSelectionState(states, items, selected)
    const own = selected.has(id) ? FULL : NONE
    const state = items.length ? stateOfBranch[branch] : own
    states.set(id, state)
    return state
  })
  if (level.every((state) => state === NONE)) return 'none'
  return level.every((state) => state === FULL) ? 'all' : 'some'
}

/**
 * The selection as the list of all nodes whose whole branch is selected: the given ones first, then
 * the others, numbers in rising order before texts.
 */
export function fullySelectedIds(
  selected: readonly Id[],
  nodes: readonly LocationTreeNode[],
): Id[] {
  const states = new Map<Id, LocationSelection>()
  computeSelectionState(states, nodes, new Set(selected))
  const full = Array.from(states.keys()).filter((id) => states.get(id) === LOCATION_SELECTION.FULL)
  const numbers = full.filter((id) => typeof id === 'number').sort((a, b) => a - b)
  const texts = full.filter((id) => typeof id === 'string')
  const given = selected.filter((id) => states.get(id) === LOCATION_SELECTION.FULL)
  return Array.from(new Set([...given, ...numbers, ...texts]))
}
