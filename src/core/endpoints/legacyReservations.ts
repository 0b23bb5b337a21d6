import { convertDateToASPNET } from '../dates/dates'
import { service } from '../server/transport'

// Reservations in their older form, as administrators' scripts know them.

export function getReservations(date: Date | string, range: number, locationids: number[]) {
  const path = 'Services/SchedulerWS.svc/GetReservations4'
  const body = { date: convertDateToASPNET(date), range, locationids }
  return service<{ reservationOccurrences?: Record<string, unknown>[] }>(path, body)
}

export function getReservationsByUserIdsBetweenDates(
  from: Date | string,
  to: Date | string,
  userids: (number | null | undefined)[],
) {
  return service<Record<string, unknown>[]>(
    'Services/ReservationsWS.svc/GetReservationsByUserIdsBetweenDates',
    {
      from: convertDateToASPNET(from),
      to: convertDateToASPNET(to),
      userids: userids.filter(Boolean),
    },
  )
}

/** Returns a JSON string: the places where the user has a reservation between two dates. */
export function reservationSummaryByLocationAndHostOrAttendee(
  userId: number,
  start: Date,
  end: Date,
) {
  const path = 'Services/ReportingWS.svc/ReservationSummaryByLocationAndHostOrAttendee'
  return service<string>(path, {
    categories: [],
    startDate: convertDateToASPNET(start),
    endDate: convertDateToASPNET(end),
    findable: true,
    locations: [],
    organisations: [],
    reservationType: 0,
    terminated: false,
    users: [userId],
  })
}
