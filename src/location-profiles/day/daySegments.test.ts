/*
 * Checks how a day is split, with whole hours instead of dates. Each case gives the busy spans, a
 * wanted span and the expected result as text: the first start, then each segment's kind and end.
 * So "8 free 17" is one free segment from 8 to 17.
 */
import { expect, test } from 'vitest'
import { daySegments } from './daySegments'

const span = (from: number, to: number) => ({
  start: new Date(Date.UTC(2026, 5, 9, from)),
  end: new Date(Date.UTC(2026, 5, 9, to)),
})
/**
 * Counts from midnight of the day used in `span`, so the end of the day is 24 and not 0.
 */
const hourOf = (moment: Date) => (moment.getTime() - Date.UTC(2026, 5, 9)) / 3_600_000
const DAY = span(8, 17)

test.each([
  ['nothing booked', [], undefined, '8 free 17'],
  ['wanted before the hours', [], [7, 9], '7 outOfHours 8 free 17'],
  ['wanted after them', [], [16, 19], '8 free 17 outOfHours 19'],
  ['across both ends', [[6, 7]], [8, 19], '6 busy 7 outOfHours 8 free 17 outOfHours 19'],
  ['beginning where the hours end', [[17, 18]], undefined, '8 free 17 busy 18'],
  [
    'two in the evening',
    [
      [18, 19],
      [20, 21],
    ],
    undefined,
    '8 free 17 outOfHours 18 busy 19 outOfHours 20 busy 21',
  ],
  [
    'one within another',
    [
      [10, 11],
      [9, 17],
    ],
    undefined,
    '8 free 9 busy 17 busy 11',
  ],
  [
    'overlapping',
    [
      [9, 11],
      [10, 12],
    ],
    undefined,
    '8 free 9 busy 11 busy 12 free 17',
  ],
  ['all day', [[0, 24]], undefined, '0 busy 24'],
] as [string, [number, number][], [number, number] | undefined, string][])(
  '%s',
  (_, busy, wanted, expected) => {
    const segments = daySegments(
      busy.map(([from, to]) => span(from, to)),
      DAY,
      wanted && span(...wanted),
    )
    // Only ends are printed, so with overlaps they can go backwards: 9–17 with 10–11 inside it
    // gives "busy 17 busy 11".
    const text = segments.map(({ kind, end }) => `${kind} ${hourOf(end)}`).join(' ')
    expect(`${segments[0] && hourOf(segments[0].start)} ${text}`).toBe(expected)
  },
)
