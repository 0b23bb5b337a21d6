/*
 * Checks that group names come nearest first, before the address.
 */
import { expect, test } from 'vitest'
import { locationAddress } from './locationAddress'

/**
 * The parent of group 8 is not in the list, so the names end with Annex.
 */
const groups = [
  { id: 4, name: 'Harbour House' },
  { id: 7, name: 'Floor 2', pids: [4] },
  { id: 8, name: 'Annex', pids: [99] },
]

test.for([
  { address: '1 Main Street', pids: [7, 4], text: 'Floor 2, Harbour House, 1 Main Street' },
  { address: '1 Main Street', pids: [8], text: 'Annex, 1 Main Street' },
  { address: '1 Main Street', pids: [], text: '1 Main Street' },
  { address: '', pids: [4], text: 'Harbour House' },
])('$text', ({ address, pids, text }) => {
  expect(locationAddress(address, pids, groups)).toBe(text)
})
