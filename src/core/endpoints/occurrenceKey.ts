import { convertDateToASPNET } from '../dates/dates'

/** Identifies one occurrence in the older endpoints. */
export interface OccurrenceKey {
  reservationId: string
  occurrenceDate: Date | string | null
}

export function withWireDate<Body extends OccurrenceKey>(body: Body) {
  return { ...body, occurrenceDate: convertDateToASPNET(body.occurrenceDate) }
}
