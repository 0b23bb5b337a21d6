/*
 * Checks how bookings become people per place, people on a floor and single visits, using a small
 * tree of places held in memory. Colleagues are built from hours and place ids, and the tests pass
 * them with a look-up of parent ids, so that each expected list can be traced by hand.
 */
import { expect, test } from 'vitest'
import type { FoundColleague } from '@/core/records/people/foundColleague'
import { colleaguesElsewhere, peopleInside, peopleOnPlan, visitKey, visitsAt } from './whereabouts'

/** Building 1 with floor 10, where zone 100 has desks 5 and 6; building 2 with desk 8. */
const above: Record<number, number[]> = {
  5: [100, 10, 1],
  6: [100, 10, 1],
  100: [10, 1],
  10: [1],
  8: [2],
}
const pidsOf = (id: number) => above[id]

/**
 * Each stay is an hour followed by place ids: `[9, 5]` books desk 5 from 9 to 10 o'clock. The
 * reservation id is the same for all stays, so it can't tell visits apart.
 */
function colleague(
  userid: number,
  ...stays: [hour: number, ...places: number[]][]
): FoundColleague {
  const reservations = stays.map(([hour, ...locations]) => ({
    reservationid: 'series',
    locations,
    occurrencedate: new Date(2026, 5, 9, hour),
    startdate: new Date(2026, 5, 9, hour),
    enddate: new Date(2026, 5, 9, hour + 1),
  }))
  return { userid, collabgroupids: [], reservations }
}
const ann = colleague(1, [9, 5], [14, 5])
const bo = colleague(2, [10, 6], [11, 8])
const cleo = colleague(3, [9, 5])
const dan = colleague(4)
const everybody = [ann, bo, cleo, dan]

test('people are shown once, at the nearest place that the plan has', () => {
  const onPlan = (...ids: number[]) =>
    [...peopleOnPlan(everybody, (id) => ids.includes(id), pidsOf)].map(([id, who]) => [id, ...who])
  // Ann's two bookings of desk 5 count once. Bo's desk 8 is left out, as neither it nor building 2
  // is on this plan.
  expect(onPlan(5, 6, 100)).toEqual([
    [5, 1, 3],
    [6, 2],
  ])
  expect(onPlan(100)).toEqual([[100, 1, 2, 3]])
  expect(onPlan(7)).toEqual([])
})

test('who is on a floor, and who elsewhere', () => {
  expect(peopleInside(10, everybody, pidsOf)).toEqual([1, 2, 3])
  // Bo's desk 8 lies in building 2. Dan has no bookings, so he isn't elsewhere even when no floors
  // are given.
  expect(colleaguesElsewhere(everybody, [10], pidsOf)).toEqual([bo])
  expect(colleaguesElsewhere(everybody, [], pidsOf)).toEqual([ann, bo, cleo])
})

test('every visit to a place counts, also two of one series or one meeting', () => {
  const visits = visitsAt(5, everybody)
  expect(visits.map(({ userid, startdate }) => [userid, startdate.getHours()])).toEqual([
    [1, 9],
    [3, 9],
    [1, 14],
  ])
  expect(new Set(visits.map(visitKey)).size).toBe(3)
})
