import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { convertDateToASPNET } from './dates'
import {
  calculateAvailableIntervals,
  calculateSelectedWorkPeriods,
  calculateTimeSlotFromWorkPeriods,
  calculateTimeSlotUtil,
  getTimeInMsSinceMidnight,
  isWorkPeriodOver,
  matchesWorkPeriodsExactly,
} from './timeSlots'

const morning = { startsat: 540, endsat: 720 }
const afternoon = { startsat: 780, endsat: 1020 }
const periods = [morning, afternoon]

function at(time: string, day = 14): Date {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return new Date(2024, 4, day, hours, minutes)
}

beforeEach(() => {
  vi.useFakeTimers()
})

afterEach(() => {
  vi.useRealTimers()
})

test.each([
  ['the next step of the grid', '10:07', 15, 14, '10:15', '10:30'],
  ['strictly after now', '10:00', 15, 14, '10:15', '10:30'],
  ['not before the day starts', '07:10', 15, 14, '08:00', '08:15'],
  ['the start of another day', '10:07', 15, 15, '08:00', '08:15'],
  ['a grid that starts anew each hour', '10:50', 45, 14, '11:30', '12:15'],
])('without work periods: %s', (_name, now, timeIntervalResolution, day, start, end) => {
  const slot = calculateTimeSlotUtil(null, at('00:00', day), at(now), {
    timeIntervalResolution,
    startOfDayStr: '08:00:00',
  })
  expect(slot).toEqual({ startTime: at(start, day), endTime: at(end, day) })
})

test('an all-day booking lasts until the end of the working day', () => {
  const slot = calculateTimeSlotUtil(null, at('00:00', 15), at('10:00'), {
    timeIntervalResolution: 15,
    startOfDayStr: '08:00:00',
    allDay: true,
    endOfTheDay: at('18:00'),
  })
  expect(slot).toEqual({ startTime: at('08:00', 15), endTime: at('18:00', 15) })
})

test.each([
  ['from now to the last period', '10:20', 14, periods, null, null, '10:30', '17:00'],
  [
    'from this moment when the last step has passed',
    '16:50',
    14,
    periods,
    null,
    null,
    '16:50',
    '17:00',
  ],
  ['the whole of another day', '10:20', 15, periods, null, null, '09:00', '17:00'],
  ['within limits that no period keeps', '10:20', 14, periods, '14:00', '15:00', '14:30', '15:00'],
  ['a grid counted from midnight', '10:50', 14, [], null, null, '11:00', '11:30'],
])('with work periods: %s', (_name, now, day, offered, earliest, latest, start, end) => {
  const slot = calculateTimeSlotFromWorkPeriods(
    offered,
    at('00:00', day),
    30,
    '08:00:00',
    at(now),
    earliest ? at(earliest) : null,
    latest ? at(latest) : null,
  )
  expect(slot).toEqual({ startTime: at(start, day), endTime: at(end, day) })
})

test('relates slots and periods', () => {
  const now = at('08:00')
  const slot = (start: string, end: string, day: number) => ({
    startTime: at(start, day),
    endTime: at(end, day),
  })
  expect(calculateSelectedWorkPeriods(slot('11:00', '13:00', 15), periods)).toEqual([morning])
  expect(matchesWorkPeriodsExactly(slot('09:00', '12:00', 15), periods, now)).toBe(true)
  expect(matchesWorkPeriodsExactly(slot('09:30', '12:00', 15), periods, now)).toBe(false)
  expect(matchesWorkPeriodsExactly(slot('09:30', '12:00', 14), periods, now)).toBe(true)

  const evening = { startsat: 1200, endsat: 1440 }
  const untilMidnight = { startTime: at('20:00', 15), endTime: at('00:00', 16) }
  expect(calculateSelectedWorkPeriods(untilMidnight, [evening])).toEqual([evening])
  expect(matchesWorkPeriodsExactly(untilMidnight, [evening], now)).toBe(true)
})

test('gaps lie between busy spans, however these overlap', () => {
  const busy = (start: string, end: string) => ({
    occurrenceprepstart: convertDateToASPNET(at(start)),
    occurrencecleanupend: convertDateToASPNET(at(end)),
  })
  const endOfDay = new Date(2024, 4, 14, 23, 59, 59, 999)
  expect(calculateAvailableIntervals([busy('11:00', '12:00'), busy('09:00', '10:00')])).toEqual([
    { start: at('10:00'), end: at('11:00') },
    { start: at('12:00'), end: endOfDay },
  ])
  expect(
    calculateAvailableIntervals([
      busy('09:00', '14:00'),
      busy('10:00', '11:00'),
      busy('13:00', '15:00'),
    ]),
  ).toEqual([{ start: at('15:00'), end: endOfDay }])
  expect(calculateAvailableIntervals([])).toEqual([])
})

test('the time of day is what the clock shows, also after the clocks changed', () => {
  for (const day of [new Date(2024, 2, 10, 12), new Date(2024, 2, 31, 12)])
    expect(getTimeInMsSinceMidnight(day)).toBe(12 * 3_600_000)
})

test.each([
  ['16:59', 14, false],
  ['17:01', 14, true],
  ['08:00', 15, true],
  ['18:00', 13, false],
])('at %s of day %i, the afternoon of the 14th is over: %s', (time, day, isOver) => {
  expect(isWorkPeriodOver(at('00:00'), afternoon, at(time, day))).toBe(isOver)
})
