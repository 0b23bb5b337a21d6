import { expect, test } from 'vitest'
import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import {
  toTrackedReservation,
  type ReservationRecord,
} from '@/core/records/reservations/reservation'
import { User } from '@/core/records/people/user'
import { serve, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import ReservationLabel from './ReservationLabel.vue'

const me = { userid: 7, attendeetype: 2 } as const

test.for<{ text: string; reservation: Partial<ReservationRecord> }>([
  { text: 'Review', reservation: { subject: 'Review', attendees: [me], locations: [1] } },
  { text: 'Anchor, Bridge', reservation: { attendees: [me], locations: [1, 2] } },
  { text: 'Bridge', reservation: { attendees: [{ ...me, locationid: 2 }], locations: [1] } },
  {
    text: 'Activity',
    reservation: { locations: [1], reservationtype: RESERVATION_TYPE_FLAGS.OPEN },
  },
  { text: 'Reservation', reservation: { attendees: [me], locations: [] } },
])('a reservation is called "$text"', async ({ text, reservation }) => {
  serve('Services/LocationsWS.svc/GetLocations', [
    { id: 1, name: 'Anchor' },
    { id: 2, name: 'Bridge' },
  ])
  const now = { startdate: new Date(), enddate: new Date() }
  const label = await show(ReservationLabel, {
    reservation: toTrackedReservation({ ...now, ...reservation }),
  })
  useUserStore().primaryUser = new User({ id: 7 })
  useUserStore().setTargetUserById(7)
  await expect.poll(() => label.element().textContent?.trim()).toBe(text)
})
