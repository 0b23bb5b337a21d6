import { expect, test, vi } from 'vitest'
import { RECURRENCE_RANGES, RECURRENCE_TYPES } from '@/core/codes'
import type { RecurrenceRecord } from '@/core/records/reservations/recurrence'
import {
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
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

test('a series that is moved past its end gets a later one, until it is moved back', () => {
  const at = (day: number, hour = 0) => new Date(2027, 5, day, hour)
  const moved = (recurrence: Partial<RecurrenceRecord>, ...days: number[]) => {
    const { reservation, setTimes, takeScriptChanges } = useReservationDraft(
      toTrackedReservation({
        startdate: at(1, 9),
        enddate: at(1, 10),
        reservationrecurrence: { endby: at(4), range: RECURRENCE_RANGES.END_BY, ...recurrence },
      }),
      vi.fn(),
    )
    for (const day of days) {
      setTimes({ start: at(day, 9), end: at(day, 10) })
      takeScriptChanges()
    }
    return reservation.reservationrecurrence?.endby
  }
  const { DAILY, WEEKLY, OCCURRENCE } = RECURRENCE_TYPES
  expect(moved({ recurrencetype: DAILY }, 4)).toEqual(at(4))
  expect(moved({ recurrencetype: DAILY }, 9)).toEqual(at(12))
  expect(moved({ recurrencetype: WEEKLY }, 9)).toEqual(at(16))
  expect(moved({ recurrencetype: WEEKLY, frequency: 2 }, 9)).toEqual(at(23))
  expect(moved({ recurrencetype: DAILY }, 3, 9)).toEqual(at(12))
  expect(moved({ recurrencetype: DAILY }, 20, 9, 2)).toEqual(at(4))
  // It doesn't end by a day, or isn't the series' own.
  expect(moved({ recurrencetype: DAILY, range: RECURRENCE_RANGES.NO_END }, 9)).toEqual(at(4))
  expect(moved({ recurrencetype: OCCURRENCE }, 9)).toEqual(at(4))
})

test('a weekly meeting that is moved to another weekday takes place there', () => {
  const at = (day: number, hour: number) => new Date(2027, 5, day, hour)
  const [tuesday, wednesday, thursday] = [4, 8, 16]
  const [occurrenceDate, endDate] = [at(8, 9), at(8, 10)]
  const skipped = { occurrenceDate, startDate: occurrenceDate, endDate, locations: [], skip: true }
  const moved = (given: Partial<ReservationOccurrence>, days: number[], repeaton = tuesday) => {
    const { reservation, setTimes } = useReservationDraft(
      toTrackedReservation({
        startdate: at(1, 9),
        enddate: at(1, 10),
        reservationrecurrence: { recurrencetype: RECURRENCE_TYPES.WEEKLY, repeaton },
        ...given,
      }),
      vi.fn(),
    )
    for (const day of days) setTimes({ start: at(day, 9), end: at(day, 10) })
    return reservation.reservationrecurrence?.repeaton
  }
  const saved = { id: '7' }
  expect(moved({}, [2])).toBe(wednesday)
  expect(moved({}, [16])).toBe(wednesday)
  expect(moved(saved, [2])).toBe(wednesday)
  expect(moved(saved, [2, 1])).toBe(tuesday)
  // It begins later, has a date of its own, or several weekdays.
  expect(moved(saved, [16])).toBe(tuesday)
  expect(moved(saved, [2, 15])).toBe(tuesday)
  expect(moved({ exceptions: [skipped] }, [2])).toBe(tuesday)
  expect(moved({ ...saved, exceptions: [skipped] }, [2])).toBe(tuesday)
  expect(moved(saved, [2], tuesday + thursday)).toBe(tuesday + thursday)
})
