import { expect, test } from 'vitest'
import { host, provideHost } from '@/core/host'
import { freeBusyRequests } from './freeBusyRequests'
import { onClockOf } from './meetingTime'

const at = (time: string) => new Date(`2027-03-01T${time}`)

test('calendars are asked by the user’s own clock, also for a meeting in another zone', () => {
  const authkit = { ...host().authkit(), timezone: 'home' }
  const tz_map = { home: 'Europe/London', away: 'Europe/Berlin' }
  provideHost({ authkit: () => authkit, settings: () => ({ fields: [], tz_map }) })

  // Saved from 10 to 11 in Berlin, and moved forward by half an hour.
  const moved = { startDate: at('09:30'), endDate: at('10:30'), timezone: 'away' }
  const saved = { startDate: at('10:00'), endDate: at('11:00'), timezone: 'away', userIds: [1] }
  expect(freeBusyRequests({ ...moved, userIds: [1, 2], isEnabled: true, booked: saved })).toEqual([
    { userids: [2], datefrom: '2027-03-01T08:30:00.000Z', dateto: '2027-03-01T09:30:00.000Z' },
    { userids: [1], datefrom: '2027-03-01T08:30:00.000Z', dateto: '2027-03-01T09:00:00.000Z' },
  ])
  expect(onClockOf(onClockOf(moved), 'away')).toEqual(moved)
})
