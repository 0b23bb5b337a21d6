/*
 * Checks how `Attendee` derives its response flags from raw records and how it wraps the person in
 * a `User`. The last test covers the two request shapes that `User` builds.
 */
import { expect, test } from 'vitest'
import { Attendee } from './attendee'
import { User } from './user'

test.each([
  ['accepted', { responsetype: 1 }, { hasAccepted: true, isAttending: true }],
  [
    'confirmed, by the newest record',
    { newestresponse: { response: 5 }, newestresponsetype: 2 },
    { hasConfirmed: true, hasAccepted: true, hasDeclined: false },
  ],
  [
    'declined',
    { newestresponsetype: 2, responsetype: 1 },
    { hasDeclined: true, isAttending: false },
  ],
  ['no answer yet', {}, { isAttending: true, noResponse: true, responseType: null }],
] as const)('reads responses: %s', (_name, input, expected) => {
  expect(new Attendee(input)).toMatchObject(expected)
})

test('holds the person as a User, and takes over one that it is given', () => {
  const user = new User({ id: 7, name: 'Ada' })
  // `toBe` compares identity: an existing `User` must be kept, not copied, so that edits to it
  // show through the attendee.
  expect(new Attendee({ user }).user).toBe(user)
  const attendee = new Attendee({ user: { name: 'Grace' } })
  expect(attendee.user).toBeInstanceOf(User)
  expect(attendee.name).toBe('Grace')
})

test('a person is saved with the numbers that the server calls phones', () => {
  const user = new User({
    id: 7,
    number: '1',
    numbers: [{ number: '1' }, { number: '2' }],
    phones: [{ number: 'not read' }],
    groups: [{ groupid: 3 }, 4],
  })
  // The saved `phones` come from `numbers`, so the record's own `phones` entry must not appear.
  // Groups may mix records and bare ids.
  expect(user.toSave6Request()).toMatchObject({
    userId: 7,
    phone: '1',
    phones: ['1', '2'],
    groups: [3, 4],
    teams: [],
  })
  // `email` was never set on this user, so asking for it adds no key.
  expect(user.toRequest(['number', 'email'])).toEqual({ number: '1' })
})
