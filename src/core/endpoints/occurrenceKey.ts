import { convertDateToASPNET } from '../dates/dates'

/** Names one occurrence to the older endpoints. */
export interface OccurrenceKey {
  reservationId: string
  occurrenceDate: Date | string | null
}

export function withWireDate<Body extends OccurrenceKey>(body: Body) {
  return { ...body, occurrenceDate: convertDateToASPNET(body.occurrenceDate) }
}
