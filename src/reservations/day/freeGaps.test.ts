/*
 * Checks `freeGaps` with times written as text: `read` turns spans into reservations, and the gaps
 * found are written back in the same form for comparison. The first entry in `gaps` is the time
 * before the first reservation, the others follow one reservation each, and "-" means no gap. The
 * working day ends at 17:00.
 */
import { expect, test } from 'vitest'
import { freeGaps } from './freeGaps'

/**
 * Both directions use UTC, so the result doesn't depend on the device's zone.
 */
const at = (time: string) => new Date(`2026-06-09T${time}:00Z`)
const read = (times: string) =>
  times.split(' ').flatMap((span) => {
    const [start, end] = span.split('-')
    return start && end ? [{ utcstartdate: at(start), utcenddate: at(end) }] : []
  })

// The limit is the larger of 10 minutes and `step`: 11:00 to 11:09 is too short at any step, and
// 20 minutes fail at a step of 30, while exactly 30 pass.
test.for([
  { name: 'between and after', list: '10:00-11:00 13:30-14:00', gaps: '- 11:00-13:30 14:00-17:00' },
  {
    name: 'after the last that runs',
    busy: '08:00-10:15 08:30-09:30',
    list: '11:00-17:00',
    gaps: '10:15-11:00 -',
  },
  { name: 'too short', list: '10:00-11:00 11:09-16:55', gaps: '- - -' },
  {
    name: 'shorter than a step',
    step: 30,
    list: '10:00-11:00 11:20-16:30',
    gaps: '- - 16:30-17:00',
  },
  { name: 'overlapping', list: '10:00-12:00 10:30-11:00 13:00-17:00', gaps: '- - 12:00-13:00 -' },
  {
    name: 'beside a long one that runs',
    busy: '08:00-15:00',
    list: '10:00-11:00 13:00-14:00',
    gaps: '- - 15:00-17:00',
  },
])('free time $name', ({ busy = '', list, step = 10, gaps }) => {
  const found = freeGaps(read(list), {
    busy: read(busy),
    isRunning: busy !== '',
    endOfDay: at('17:00').getTime(),
    step,
  })
  const time = (moment: number) => new Date(moment).toISOString().slice(11, 16)
  const text = ([gap]: (typeof found)[number]) => (gap ? `${time(gap.from)}-${time(gap.to)}` : '-')
  expect(found.map(text).join(' ')).toBe(gaps)
})

test('what ends on a later day leaves nothing free after it', () => {
  const overnight = { utcstartdate: at('15:00'), utcenddate: new Date('2026-06-10T10:00:00Z') }
  const options = { busy: [], isRunning: false, endOfDay: at('17:00').getTime(), step: 15 }
  expect(freeGaps([overnight], options)).toEqual([[], []])
})
