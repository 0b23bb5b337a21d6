import { minutesBetween, plusMinutes } from '@/core/dates/wallMinutes'
import type {
  ReservationException,
  ReservationOccurrence,
} from '@/core/records/reservations/reservation'

/** The fields that occurrences inherit from their series. */
export const seriesFields = [
  'startdate',
  'enddate',
  'locations',
  'custompreparationtime',
  'customcleanuptime',
] as const

type Series = Pick<ReservationOccurrence, (typeof seriesFields)[number]>

/**
 * The exceptions after the series' times or places have changed. Values that differed from the
 * series are kept; values that matched it follow the change.
 */
export function followSeries(
  exceptions: readonly ReservationException[],
  before: Series,
  after: Series,
): ReservationException[] {
  return exceptions.map((exception) => {
    const former = timesOn(exception.occurrenceDate, before)
    const next = timesOn(exception.occurrenceDate, after)
    const isAtUsualTime =
      exception.startDate.getTime() === former.startDate.getTime() &&
      exception.endDate.getTime() === former.endDate.getTime()
    const minutes = (field: 'custompreparationtime' | 'customcleanuptime') =>
      exception[field] === before[field] ? after[field] : exception[field]
    return {
      ...exception,
      ...(isAtUsualTime && next),
      occurrenceDate: next.startDate,
      locations: hasPlacesOf(exception, before) ? [...after.locations] : exception.locations,
      custompreparationtime: minutes('custompreparationtime'),
      customcleanuptime: minutes('customcleanuptime'),
    }
  })
}

/** The series' wall-clock start and end on a day. */
function timesOn(day: Date, { startdate, enddate }: Series) {
  const startDate = new Date(day)
  startDate.setHours(startdate.getHours(), startdate.getMinutes(), 0, 0)
  return { startDate, endDate: plusMinutes(startDate, minutesBetween(startdate, enddate)) }
}

function hasPlacesOf({ locations = [] }: ReservationException, series: Series) {
  const ids = locations.map((place) => (typeof place === 'object' ? place.id : place))
  return ids.length === series.locations.length && ids.every((id) => series.locations.includes(id))
}
