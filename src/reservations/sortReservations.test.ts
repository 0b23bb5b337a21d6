/*
 * Checks each sort key in turn, with ids that plain text order would put wrongly.
 */
import { expect, test } from 'vitest'
import { sortReservations } from './sortReservations'

test('sorts by start, end and id', () => {
  const at = (id: string, start: number, end: number) => ({
    id,
    startdate: new Date(start),
    enddate: new Date(end),
  })
  const list = [at('10', 1, 2), at('9', 1, 2), at('1', 1, 3), at('2', 0, 9)]
  // The same array comes back, sorted in place.
  expect(sortReservations(list)).toBe(list)
  expect(list.map(({ id }) => id)).toEqual(['2', '9', '10', '1'])
})
