import { expect, test } from 'vitest'
import { convertDateToASPNET } from '@/core/dates/dates'
import { nextFreeTime, restOfDay } from './nextFreeTime'

const at = (time: string) => new Date(`2026-06-10T${time}`)
const span = ([from, to]: readonly [string, string]) => ({
  occurrenceprepstart: convertDateToASPNET(at(from)),
  occurrencecleanupend: convertDateToASPNET(at(to)),
})
const none = { preparation: 0, cleanup: 0 }
const quarter = { preparation: 15, cleanup: 15 }

test.for([
  { taken: [['09:30', '11:30']], margins: quarter, wanted: ['10:00', '11:00'], free: '11:45' },
  {
    taken: [
      ['09:00', '10:00'],
      ['10:30', '12:00'],
    ],
    margins: none,
    wanted: ['09:30', '10:30'],
    free: '12:00',
  },
  // One lies within the other.
  {
    taken: [
      ['09:00', '17:00'],
      ['10:00', '11:00'],
    ],
    margins: none,
    wanted: ['09:30', '10:30'],
    free: '17:00',
  },
  { taken: [['09:00', '23:30']], margins: none, wanted: ['09:00', '10:00'], free: undefined },
  { taken: [], margins: none, wanted: ['09:00', '10:00'], free: undefined },
] as const)('$wanted beside $taken can start at $free', ({ taken, margins, wanted, free }) => {
  const times = { start: at(wanted[0]), end: at(wanted[1]) }
  expect(nextFreeTime(times, margins, taken.map(span))?.start).toEqual(free && at(free))
})

test('nothing is offered where the reservation reaches into the next day', () => {
  const late = { start: at('23:30'), end: at('23:59') }
  expect(restOfDay(late, { preparation: 0, cleanup: 60 })).toBeUndefined()
  expect(restOfDay(late, quarter)?.from).toBeUndefined()
  expect(restOfDay(late, none)?.from).toEqual(at('23:30'))
})
