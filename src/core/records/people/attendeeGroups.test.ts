/*
 * Checks how attendees are grouped, filtered and sorted for lists. The first two tests share four
 * fixtures: one invited by name, one in two groups, one in a single group, and a host.
 */
import { expect, test } from 'vitest'
import {
  getFormattedCollabgroupsAndAttendees,
  getRemainingAttendees,
  getUniqueCollabGroupIdsFromAttendees,
  sortAttendees,
} from './attendeeGroups'
import { Attendee } from './attendee'

/**
 * Belongs to group 7 too, but the direct invitation takes precedence, so the person is listed by
 * name.
 */
const direct = new Attendee({ userid: 1, directassign: true, collabgroups: [{ collabgroupid: 7 }] })
const twice = new Attendee({
  userid: 2,
  collabgroups: [{ collabgroupid: 9 }, { collabgroupid: 7 }],
})
const once = new Attendee({ userid: 3, collabgroups: [{ collabgroupid: 7 }] })
const host = new Attendee({ userid: 4, attendeetype: 1 })
const attendees = [direct, twice, once, host]

test('lists attendees under their groups, or by name', () => {
  const { groupAssigns, directAssigns } = getFormattedCollabgroupsAndAttendees({
    attendees,
    excludeHosts: true,
  })
  expect(directAssigns).toEqual([direct])
  // Groups keep the order in which they are first met: 9 comes before 7 because `twice` names it
  // first.
  expect([...groupAssigns]).toEqual([
    [9, [twice]],
    [7, [twice, once]],
  ])
  expect(getUniqueCollabGroupIdsFromAttendees({ attendees, excludeUserIds: [2] })).toEqual([7])
})

test('finds who is not shown yet', () => {
  const shown = { attendees, shownCollabGroupIds: [7], shownAttendees: [direct] }
  // The host remains for having neither a shown group nor a shown user id.
  expect(getRemainingAttendees(shown)).toEqual([host])
  expect(getRemainingAttendees({ ...shown, excludeHosts: true })).toEqual([])
})

test('sorts required before optional and accepted before open', () => {
  const attendee = (attendeetype: 1 | 2 | 3, newestresponsetype: 0 | 1) =>
    new Attendee({ attendeetype, newestresponsetype })
  const [optional, open, accepted] = [attendee(3, 1), attendee(2, 0), attendee(2, 1)]
  // The host is dropped, and the accepted optional attendee still follows the open required one.
  expect(sortAttendees([optional, open, attendee(1, 1), accepted])).toEqual([
    accepted,
    open,
    optional,
  ])
})
