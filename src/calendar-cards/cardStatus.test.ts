import { expect, test } from 'vitest'
import { cardColourKey, cardStatus } from './cardStatus'

const now = new Date('2026-05-06T10:00:00Z')
const usual = {
  approved: true,
  checkedinby: 0,
  checkinenabled: true,
  terminated: false,
  reservationtype: 1,
  utcearliestcheckin: new Date('2026-05-06T09:45:00Z'),
  utcenddate: new Date('2026-05-06T11:00:00Z'),
}
const over = { utcenddate: new Date('2026-05-06T09:59:00Z') }

test.each<[Partial<typeof usual>, string, string]>([
  [{}, 'check-in', 'check-in'],
  [{ approved: false, checkinenabled: false }, 'tentative', 'tentative'],
  [{ utcearliestcheckin: now }, 'default', 'default'],
  [{ checkedinby: 7 }, 'in-use', 'in-use'],
  [{ checkedinby: 7, ...over }, 'used', 'used'],
  [over, 'check-in', 'ended'],
  [{ terminated: true, reservationtype: 17 }, 'permanent', 'permanent'],
  [{ approved: false, reservationtype: 65 }, 'external', 'external'],
])('%o is %s in the colours of %s', (fields, status, colours) => {
  const reservation = { ...usual, ...fields }
  expect(cardStatus(reservation, now)).toBe(status)
  expect(cardColourKey(reservation, now)).toBe(colours)
})
