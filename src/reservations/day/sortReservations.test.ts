/*
 * Checks that sortReservations compares UTC instants where there are some, else the wall-clock
 * dates, and that it sorts the given list itself.
 */
import { expect, test } from 'vitest'
import { sortReservations } from './sortReservations'

test('in the hour that comes twice, what really begins first stands first', () => {
  const at = (id: string, clock: string, instant: string) => ({
    id,
    startdate: new Date(`2026-10-25T${clock}`),
    enddate: new Date(`2026-10-25T${clock}`),
    utcstartdate: new Date(`2026-10-25T${instant}Z`),
    utcenddate: new Date(`2026-10-25T${instant}Z`),
  })
  // By the clock 02:15 comes before 02:45, but in UTC "first" starts at 00:45, half an hour before
  // "second".
  const list = [at('second', '02:15', '01:15'), at('first', '02:45', '00:45')]
  expect(sortReservations(list).map(({ id }) => id)).toEqual(['first', 'second'])
})

test('sorts by start, end and id', () => {
  const at = (id: string, start: number, end: number) => ({
    id,
    startdate: new Date(start),
    enddate: new Date(end),
    utcstartdate: null,
    utcenddate: null,
  })
  const list = [at('10', 1, 2), at('9', 1, 2), at('1', 1, 3), at('2', 0, 9)]
  expect(sortReservations(list)).toBe(list)
  expect(list.map(({ id }) => id)).toEqual(['2', '9', '10', '1'])
})
