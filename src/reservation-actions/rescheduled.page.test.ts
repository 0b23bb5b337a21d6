import { expect, test } from 'vitest'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { rescheduled, type Reschedule } from './rescheduled'

const at = (hour: number) => new Date(2027, 5, 8, hour)
const meetingIn = (locations: number[]) =>
  toTrackedReservation({
    startdate: at(9),
    enddate: at(10),
    utcstartdate: at(9),
    utcenddate: at(10),
    locations,
  })
const places = { from: 1, to: 2 }

test.each([
  ['keeps its other places', [1, 3], [2, 3]],
  ['has gone to another place since', [3], [2]],
  ['is there already', [2, 3], [2, 3]],
])('a reservation that %s ends on the wanted place', (_name, before, after) => {
  expect(rescheduled(meetingIn(before), { places }).locations).toEqual(after)
})

test.each<[string, number[], Reschedule]>([
  ['it isn’t known which place to give up', [3, 4], { places }],
  ['its start has been moved past the new end', [1], { end: at(9) }],
])('a change is refused when %s', (_name, locations, change) => {
  expect(() => rescheduled(meetingIn(locations), change)).toThrow(
    expect.objectContaining({ message: expect.stringContaining('has changed') }),
  )
})
