import { expect, test } from 'vitest'
import { Attendee } from '@/core/records/people/attendee'
import { parseAttendee } from './parseAttendee'

test('joins an attendee with the person, known or not', () => {
  const users = [{ id: 7, name: 'Ada', email: 'ada@example.com', numbers: [{ number: '1' }] }]
  const known = new Attendee(parseAttendee({ userid: 7, responsetype: 1 }, users))
  expect(known).toMatchObject({ userid: 7, name: 'Ada', hasAccepted: true })
  expect(known.user?.numbers).toEqual([{ number: '1' }])
  const unknown = new Attendee(parseAttendee({ userid: 8 }, users))
  expect(unknown.user).toMatchObject({ name: '', emails: [], email: null })
})
