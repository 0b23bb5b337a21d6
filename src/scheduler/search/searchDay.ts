import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { addDays, isSameDate, startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { instantInZone, toZoneWallClock } from '@/core/dates/dates'
import { personZone } from '@/core/dates/personZone'
import { searchReservations } from '@/core/endpoints/reservations'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { reservationKey } from '../grid/reservationBlocks'

/**
 * Searches one day of the grid's zone. The server searches whole days of the person's zone, so where
 * the two differ, each day that overlaps is asked for and the answers are filtered by their instants.
 */
export async function searchDay(
  day: WallClock,
  zone: string,
  criteria: { searchcriteria: string; searchmyreservations: boolean },
) {
  const own = personZone()
  const from = instantInZone(startOfDay(day), zone)
  const to = instantInZone(startOfDay(addDays(day, 1)), zone)
  const ownDayAt = (time: number) => startOfDay(toZoneWallClock(new Date(time), own))
  const [first, last] = [ownDayAt(from.getTime()), ownDayAt(to.getTime() - 1)]
  const ask = (date: WallClock) =>
    searchReservations({ from: instantInZone(date, own), range: 1, ...criteria })
  if (isSameDate(first, last)) return ask(first)

  function isShown(
    { reservationtype, utcstartdate, utcenddate }: ReservationOccurrence,
    asked: WallClock,
  ) {
    // A permanent reservation is in each day's answer: take it once.
    if (reservationtype === RESERVATION_TYPE_FLAGS.PERMANENT) return isSameDate(asked, day)
    return !utcstartdate || !utcenddate || (utcstartdate < to && utcenddate > from)
  }
  const answers = await Promise.all(
    [first, last].map(async (date) => (await ask(date)).filter((each) => isShown(each, date))),
  )
  // A reservation that spans midnight is in both answers.
  return [...new Map(answers.flat().map((each) => [reservationKey(each), each])).values()]
}
