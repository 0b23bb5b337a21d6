import { expect, test } from 'vitest'
import { freeSlot } from './freeSlot'

const at = (time: string) => new Date(`2026-03-02T${time}`)
const wanted = { startTime: at('09:00'), endTime: at('09:15') }

test.each([
  { name: 'nobody is there', taken: [], start: '09:00' },
  { name: 'somebody comes right after', taken: [['09:15', '10:00']], start: '09:00' },
  { name: 'somebody is there', taken: [['08:30', '09:10']], start: '09:10' },
  { name: 'somebody comes too soon', taken: [['09:10', '10:00']], start: '10:00' },
  {
    name: 'the next ones are there in between, in any order',
    taken: [
      ['10:05', '11:00'],
      ['08:00', '12:00'],
      ['12:10', '13:00'],
    ],
    start: '13:00',
  },
])('a place is proposed from $start when $name', ({ taken, start }) => {
  const holds = taken.map(([from = '', to = '']) => ({ start: at(from), end: at(to) }))
  const slot = freeSlot(wanted, holds)
  expect(slot.startTime).toEqual(at(start))
  expect(Number(slot.endTime) - Number(slot.startTime)).toBe(15 * 60_000)
})
