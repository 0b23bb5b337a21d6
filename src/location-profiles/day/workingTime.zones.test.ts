import { expect, test } from 'vitest'
import { workingTime } from './workingTime'

const user = { startofday: '09:00:00', endofday: '17:00:00', workingdays: 0b0111110 }
const settings = (start?: string, end?: string, days?: string) => ({
  settings: [
    ...(start ? [{ id: 'StartOfDay', value: start }] : []),
    ...(end ? [{ id: 'EndOfDay', value: end }] : []),
    ...(days ? [{ id: 'WorkingDays', value: days }] : []),
  ],
})

/** Tuesday, 9 June 2026; London is an hour ahead of UTC. */
const at = (time: string, day = 9) => new Date(`2026-06-${String(day).padStart(2, '0')}T${time}Z`)

test.each([
  ['its own hours, by the clock of its zone', ['08:00', '18:00'], at('17:30'), false],
  ['seen in New York, its evening is still its evening', ['08:00', '18:00'], at('16:59'), true],
  ['the person’s hours where it has none', [], at('08:00'), true],
  ['each side for itself', [undefined, '12:00'], at('11:30'), false],
  ['a night that began yesterday', ['22:00', '06:00'], at('03:00'), true],
  ['the morning after', ['22:00', '06:00'], at('09:00'), false],
  ['the night from Sunday to Monday', ['22:00', '06:00'], at('03:00', 8), false],
  ['round the clock', ['08:00', '08:00'], at('04:00'), true],
  ['a Saturday', ['08:00', '18:00'], at('12:00', 13), false],
  ['a Saturday on which it is open', ['08:00', '18:00', '65'], at('12:00', 13), true],
] as const)('%s', (_, [start, end, days], moment, isWithin) => {
  expect(workingTime(settings(start, end, days), moment, 'Europe/London', user)).toMatchObject({
    isWithin,
  })
})

test('the hours around a moment are moments themselves', () => {
  const night = workingTime(settings('22:00', '06:00'), at('03:00'), 'Europe/London', user)
  expect([night.start, night.end]).toEqual([at('21:00', 8), at('05:00')])
  expect(night.weekdays).toEqual([1, 2, 3, 4, 5])
})
