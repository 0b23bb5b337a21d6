import type { RecurrenceInstance } from '@/core/records/reservations/recurrence'
import type {
  ReservationException,
  ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { dayKey } from '@/forms/dates/calendar/dayKey'

/**
 * Changed or skipped occurrences, keyed by their planned day. Not by time, since the series may
 * have moved to another time of day.
 */
export type Exceptions = ReadonlyMap<string, ReservationException>

/** What the dates of a series have in common. */
export type Common = Pick<
  ReservationOccurrence,
  'locations' | 'custompreparationtime' | 'customcleanuptime'
>

/** One occurrence of a series, with its exception applied. */
export interface Occurrence
  extends
    Pick<ReservationException, 'occurrenceDate' | 'startDate' | 'endDate' | 'locationsearches'>,
    Common {
  skip: boolean
}

export function readExceptions(exceptions: readonly ReservationException[]): Exceptions {
  return new Map(exceptions.map((exception) => [dayKey(exception.occurrenceDate), exception]))
}

/** An occurrence as the series plans it, without any exception. */
export function planned(
  { occurrenceDate, startDate, endDate }: RecurrenceInstance,
  { locations, custompreparationtime, customcleanuptime }: Common,
): Occurrence {
  const common = { locations: [...locations], custompreparationtime, customcleanuptime }
  return { occurrenceDate, startDate, endDate, ...common, skip: false }
}

/** The server's instances with the exceptions applied. What an exception omits stays as planned. */
export function layOver(
  instances: readonly RecurrenceInstance[],
  exceptions: Exceptions,
  common: Common,
): Occurrence[] {
  return instances.map((instance) => {
    const plan = planned(instance, common)
    const exception = exceptions.get(dayKey(instance.occurrenceDate))
    if (!exception) return plan
    const present = Object.entries(exception).filter(([, value]) => value != null)
    return {
      ...plan,
      ...Object.fromEntries(present),
      occurrenceDate: plan.occurrenceDate,
      locations: exception.locations?.map(idOf) ?? plan.locations,
    }
  })
}

/** Stores a changed occurrence as an exception, or removes that if it matches the plan again. */
export function withOccurrence(
  exceptions: Exceptions,
  changed: Occurrence,
  plan: Occurrence,
): Exceptions {
  const others = new Map(exceptions)
  const key = dayKey(plan.occurrenceDate)
  if (isAsPlanned(changed, plan)) others.delete(key)
  else
    others.set(key, {
      ...changed,
      // Keep the server's searches only for the places that the occurrence still has.
      locationsearches: changed.locationsearches?.filter(({ locationid }) =>
        changed.locations.includes(locationid),
      ),
      differences: differencesOf(changed, plan),
      isChanged: true,
    })
  return others
}

function isAsPlanned(occurrence: Occurrence, plan: Occurrence) {
  const { locations, custompreparationtime, customcleanuptime } = differencesOf(occurrence, plan)
  return (
    !occurrence.skip &&
    occurrence.startDate.getTime() === plan.startDate.getTime() &&
    occurrence.endDate.getTime() === plan.endDate.getTime() &&
    !locations.added.length &&
    !locations.removed.length &&
    !custompreparationtime &&
    !customcleanuptime
  )
}

/** How an occurrence differs from its series, apart from its start and end. */
export function differencesOf(occurrence: Common, series: Common) {
  const minutes = (field: 'custompreparationtime' | 'customcleanuptime') =>
    occurrence[field] === series[field] ? null : { was: series[field], become: occurrence[field] }
  return {
    locations: {
      added: occurrence.locations.filter((id) => !series.locations.includes(id)),
      removed: series.locations.filter((id) => !occurrence.locations.includes(id)),
    },
    custompreparationtime: minutes('custompreparationtime'),
    customcleanuptime: minutes('customcleanuptime'),
  }
}

function idOf(location: number | { id: number }) {
  return typeof location === 'object' ? location.id : location
}
