import { expect, test } from 'vitest'
import { isReactive, reactive } from 'vue'
import { decodeLocationRows } from './fastLocation'
import type { CompactLocationRow } from '../records/places/location'

const campus: CompactLocationRow = { id: 1, n: 'Campus', t: 2, o: 1, co: [{ a: '1 High Street' }] }
const floor: CompactLocationRow = { id: 2, n: 'Floor', t: 2, o: 2, pid: [1] }

function decode(fields: Partial<CompactLocationRow>) {
  const row: CompactLocationRow = { id: 9, n: 'Desk', t: 1, o: 3, ...fields }
  const [location] = decodeLocationRows([campus, floor], [row])
  if (!location) throw new Error('No location came back')
  return location
}

test('reads field values, several of one field as a list', () => {
  const { fieldsValues } = decode({
    f: [
      { id: 7, n: 3 },
      { id: 8, a: 'Back door' },
      { id: 9, d: '2024-03-01T09:00:00.000Z' },
      { id: 7, n: 5 },
      { id: 10, t: '' },
    ],
  })
  expect(fieldsValues).toEqual({
    7: [3, 5],
    8: ['Back door'],
    9: new Date(2024, 2, 1, 9),
    10: null,
  })
})

test('has the address of the nearest group above, and leaves the row as it was', () => {
  const pid = [1, 2]
  const location = decode({ pid })
  expect(location.pids).toEqual([2, 1])
  expect(pid).toEqual([1, 2])
  expect(location.address).toBe('1 High Street')
  expect(decode({ pid, co: [{ a: 'Annexe' }] }).address).toBe('Annexe')
  expect(decode({ pid: [2] }).address).toBeUndefined()
})

test('thousands of locations cost no observing', () => {
  const state = reactive({ locations: decodeLocationRows([], [campus, floor]) })
  expect(isReactive(state.locations[0])).toBe(false)
  expect(state.locations[0]?.fieldsValues).toEqual({})
})
