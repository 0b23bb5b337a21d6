import { expect, test } from 'vitest'
import { ATTENDEE_TYPE } from '@/core/codes'
import { Attendee } from '@/core/records/people/attendee'
import type { CollabGroup } from '@/core/records/people/collabGroup'
import { attendeesToShow, hostsToShow } from './attendeesToShow'

const { REQUIRED, HOST } = ATTENDEE_TYPE

let lastId = 0
const people = (count: number, collabgroupid?: number) =>
  Array.from({ length: count }, () => {
    const collabgroups = collabgroupid ? [{ collabgroupid }] : []
    return new Attendee({ userid: ++lastId, attendeetype: REQUIRED, collabgroups })
  })
const groups = Array.from(
  { length: 7 },
  (_, index) => ({ collabgroupid: index + 1, groupname: `Group ${index + 1}` }) as CollabGroup,
)

test.for([
  { named: 6, inGroups: 0, shown: [0, 6, 0] },
  { named: 7, inGroups: 0, shown: [0, 5, 2] },
  { named: 3, inGroups: 2, shown: [2, 3, 0] },
  { named: 5, inGroups: 3, shown: [3, 2, 3] },
  { named: 0, inGroups: 7, shown: [5, 0, 4] },
])('$named people and $inGroups groups of two take six lines', ({ named, inGroups, shown }) => {
  const members = groups.slice(0, inGroups).flatMap((group) => people(2, group.collabgroupid))
  const summary = attendeesToShow([...people(named), ...members], groups, true)
  expect([summary.groups.length, summary.people.length, summary.remaining]).toEqual(shown)
})

test('a host without a section of their own is counted', () => {
  const host = new Attendee({ userid: 999, attendeetype: HOST, directassign: true })
  expect(attendeesToShow([host, ...people(1)], groups, false).remaining).toBe(1)
  expect(attendeesToShow([host, ...people(1)], groups, true).remaining).toBe(0)
  const seven = attendeesToShow([host, ...people(6)], groups, false)
  expect([seven.people.length, seven.remaining]).toEqual([5, 2])
  expect(hostsToShow(people(7))).toMatchObject({ people: { length: 5 }, remaining: 2 })
})
