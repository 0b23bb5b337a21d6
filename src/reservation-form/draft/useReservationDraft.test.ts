import { expect, test, vi } from 'vitest'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { useReservationDraft } from './useReservationDraft'

test('a day that was left out stays so when its series moves to another time and place', () => {
  const at = (day: number, hour: number) => new Date(2027, 5, day, hour)
  const [occurrenceDate, startDate, endDate] = [at(8, 9), at(8, 9), at(8, 10)]
  const { reservation, setTimes, setLocations } = useReservationDraft(
    toTrackedReservation({
      startdate: at(1, 9),
      enddate: at(1, 10),
      locations: [7],
      exceptions: [{ occurrenceDate, startDate, endDate, locations: [7], skip: true }],
    }),
    vi.fn(),
  )
  setTimes({ start: at(1, 14), end: at(1, 15) })
  setLocations([8])
  expect(reservation.exceptions).toMatchObject([
    { occurrenceDate: at(8, 14), startDate: at(8, 14), locations: [8], skip: true },
  ])
})
