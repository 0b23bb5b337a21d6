import { expect, test } from 'vitest'
import { Attendee, type AttendeeRecord } from '@/core/records/people/attendee'
import { remotely } from './attendeeList'
import { sectionsByAnswer, sectionsByPlace, type AttendeeSection } from './attendeeSections'

const names: Record<number, string> = { 0: 'None', 7: 'Lighthouse', 8: 'Anchor' }
const list = [{ locationid: 7 }, remotely, {}, { locationid: 99 }, { locationid: 8 }].map(
  (entry: AttendeeRecord, index) => new Attendee({ ...entry, userid: index + 1 }),
)
const told = (sections: AttendeeSection[]) =>
  sections.map(({ name, attendees }) => `${name}: ${attendees.map(({ userid }) => userid)}`)

test('nobody is hidden, also not at a place that is gone', () => {
  expect(told(sectionsByPlace(list, (id) => names[id], 'Remote'))).toEqual([
    'Anchor: 5',
    'Lighthouse: 1',
    'None: 3,4',
    'Remote: 2',
  ])
})

test('the newest answer counts, and who has given none is among those without', () => {
  const answered = new Attendee({
    userid: 6,
    newestresponse: { response: 2 },
    newestresponsetype: 1,
  })
  expect(told(sectionsByAnswer([answered, ...list], (key) => key.split('.').at(-1) ?? ''))).toEqual(
    ['declined: 6', 'no-response: 1,2,3,4,5'],
  )
})
