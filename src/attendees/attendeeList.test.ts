import { expect, test } from 'vitest'
import { ATTENDEE_TYPE } from '@/core/codes'
import { Attendee, type AttendeeRecord } from '@/core/records/people/attendee'
import {
  attendFrom,
  attendingAt,
  inPerson,
  invite,
  inviteMembers,
  isSameList,
  moveTo,
  remotely,
  remove,
  removeFromGroup,
  type AttendeeList,
} from './attendeeList'

const { REQUIRED, OPTIONAL } = ATTENDEE_TYPE
const [guild, crew] = [{ collabgroupid: 1 }, { collabgroupid: 2 }]

const byName = (userid: number, more: AttendeeRecord = {}) =>
  new Attendee({ userid, attendeetype: REQUIRED, directassign: true, ...inPerson, ...more })
const byGroup = (userid: number, ...collabgroups: (typeof guild)[]) =>
  byName(userid, { directassign: false, collabgroups })

/** One text per attendee, such as "2 optional by 1+2": user 2, invited through groups 1 and 2. */
function told(list: AttendeeList) {
  return list.map(({ userid, attendeetype, directassign, collabgroups }) =>
    [
      userid,
      attendeetype === OPTIONAL && 'optional',
      !directassign && `by ${collabgroups.map((group) => group.collabgroupid).join('+')}`,
    ]
      .filter(Boolean)
      .join(' '),
  )
}

test('there is one entry for each person, however they are invited', () => {
  const list = [byName(1), byGroup(2, guild), byGroup(3, guild)]
  const members = (type: typeof REQUIRED | typeof OPTIONAL) =>
    inviteMembers(list, [1, 2, 4], crew, type, { attendance: () => remotely, initial: [] })

  expect(told(members(OPTIONAL))).toEqual(['1', '3 by 1', '2 optional by 1+2', '4 optional by 2'])
  expect(told(invite(list, { id: 2, name: 'Bo' }, OPTIONAL, inPerson))).toEqual([
    '1',
    '3 by 1',
    '2 optional',
  ])
})

test('who comes back has the answer that they had given', () => {
  const initial = [new Attendee({ ...byGroup(2, guild), newestresponsetype: 1 })]
  const back = inviteMembers(remove(initial, [2]), [2], guild, REQUIRED, {
    attendance: () => inPerson,
    initial,
  })
  expect(isSameList(back, initial)).toBe(true)
})

test('a group takes back its own invitation only', () => {
  const list = [byName(1, { collabgroups: [guild] }), byGroup(2, guild, crew), byGroup(3, guild)]
  expect(told(removeFromGroup(list, [1, 2, 3], guild))).toEqual(['1', '2 by 2'])
})

test('several are moved at once, and what was given stays as it was', () => {
  const list = [byName(1), byName(2), byName(3)]
  expect(told(moveTo(list, [3, 1], OPTIONAL))).toEqual(['2', '3 optional', '1 optional'])
  const placed = attendFrom(list, [2], attendingAt(7))
  expect(placed.map(({ locationid }) => locationid)).toEqual([0, 7, 0])
  expect(placed[0]).toBe(list[0])
  expect(told(list)).toEqual(['1', '2', '3'])
})

test('the order is no change, the place and the part are', () => {
  const list = [byName(1), byName(2)]
  expect(isSameList(list.toReversed(), list)).toBe(true)
  expect(isSameList(attendFrom(list, [2], remotely), list)).toBe(false)
  expect(isSameList(moveTo(list, [2], OPTIONAL), list)).toBe(false)
  expect(isSameList([byName(1)], list)).toBe(false)
})
