/**
 * Merges fresh responses into the records on screen. Matching records keep their identity and only
 * differences are written, so only those re-render. Comparisons use the raw objects, which is many
 * times faster; writes go through `reactive`, so that Vue sees them.
 */

import { reactive, toRaw } from 'vue'
import { RECURRENCE_TYPES } from '@/core/codes'
import type { Attendee } from '../people/attendee'
import type { ReservationRecurrence } from './recurrence'
import type {
  FieldValue,
  ReservationException,
  ReservationOccurrence,
  ServiceOrder,
} from './reservation'

/** Updates `tracked` in place to match `fresh`. Clears properties that the UI added to a record. */
export function updateTrackedReservationsArray(
  tracked: ReservationOccurrence[],
  fresh: readonly ReservationOccurrence[],
) {
  const updated: ReservationOccurrence[] = []
  const { added, removed } = mergeList(tracked, fresh, identityOf, (entry, freshEntry) => {
    if (mergeReservations(entry, freshEntry).length) updated.push(reactive(entry))
  })
  return { added, updated, deleted: removed.map((entry) => reactive(entry)) }
}

/** Occurrences of a series share their id, so the key includes the occurrence date. */
function identityOf({ id, occurrencedate, startdate, locations }: ReservationOccurrence): string {
  return id
    ? `${id} ${instantOf(occurrencedate)}`
    : `unsaved ${instantOf(startdate)} ${locations.toSorted().join()}`
}

/** Updates `target` and returns what changed, as "field" or "field-part" keys. */
export function mergeReservations(
  target: ReservationOccurrence,
  fresh: ReservationOccurrence,
): string[] {
  const current = toRaw(target)
  const next = toRaw(fresh)
  return Object.keys(current).flatMap((field) => {
    switch (field) {
      case 'attendees':
        return mergeAttendees(current.attendees, next.attendees)
      case 'categories':
      case 'joinonlinemeetingurl':
      case 'locations':
      case 'services':
        return simpleTrackedArrayMerge<unknown>(current[field], next[field]) ? field : []
      case 'exceptions':
        return mergeExceptions(current.exceptions, next.exceptions)
      case 'fieldvalues':
        return mergeFieldValues(current.fieldvalues, next.fieldvalues)
      case 'orders':
        return mergeOrders(current.orders, next.orders)
      case 'reservationrecurrence':
        return mergeRecurrence(current, next.reservationrecurrence)
      case 'earliestcheckin':
      case 'enddate':
      case 'occurrencedate':
      case 'startdate':
        return copyFields(current, { [field]: next[field] }).length ? field : []
      default: {
        const before: unknown = Reflect.get(current, field)
        const value: unknown = Reflect.get(next, field)
        if (before === value) return []
        const isSameDate =
          before instanceof Date && value instanceof Date && instantOf(before) === instantOf(value)
        if (!isSameDate) Reflect.set(reactive(current), field, value)
        // A date is a new object in every answer and counts as a change even so.
        return field
      }
    }
  })
}

/** Makes the target hold the source's entries, in place, and tells whether it had to change. */
export function simpleTrackedArrayMerge<T>(target: T[], source: readonly T[]): boolean {
  const { added, removed } = mergeList(target, source, contentOf)
  return added.length + removed.length > 0
}

/**
 * Entries with the same key stay and are handed to `merge`, others go, new ones come last. Where a
 * key occurs more than once, entries pair up in their order.
 */
function mergeList<T>(
  target: T[],
  source: readonly T[],
  keyOf: (entry: T) => unknown,
  merge: (entry: T, fresh: T) => void = () => {},
): { added: T[]; removed: T[] } {
  const entries = toRaw(target).map(toRaw<T>)
  const freshEntries = toRaw(source).map(toRaw<T>)
  // Fast path: usually nothing was added or removed, and a busy day has thousands of lists.
  const isSameList =
    entries.length === freshEntries.length &&
    entries.every((entry, place) => keyOf(entry) === keyOf(freshEntries[place]))
  if (isSameList) {
    for (const [place, entry] of entries.entries()) merge(entry, freshEntries[place])
    return { added: [], removed: [] }
  }
  const places = new Map<unknown, number[]>()
  for (const [place, entry] of entries.entries()) {
    const key = keyOf(entry)
    const sameKey = places.get(key)
    if (sameKey) sameKey.push(place)
    else places.set(key, [place])
  }
  const added: T[] = []
  for (const fresh of source) {
    const place = places.get(keyOf(toRaw(fresh)))?.shift()
    if (place === undefined) added.push(fresh)
    else merge(entries[place], toRaw(fresh))
  }
  const gone = new Set([...places.values()].flat())
  // The cast is safe: `reactive` unwraps refs in its type, but records contain none.
  const observed = reactive(target) as T[]
  if (gone.size)
    observed.splice(0, entries.length, ...entries.filter((_, place) => !gone.has(place)))
  if (added.length) observed.push(...added)
  return { added, removed: entries.filter((_, place) => gone.has(place)) }
}

/** One change key for every added or removed entry. */
function keysOf({ added, removed }: { added: unknown[]; removed: unknown[] }, key: string) {
  return [...removed, ...added].map(() => key)
}

/** Writes the fields that differ and returns their names. */
function copyFields(target: object, fresh: object, except?: string): string[] {
  const current = toRaw(target)
  const changed = Object.keys(fresh).filter((field) => {
    const before: unknown = Reflect.get(current, field)
    const value: unknown = Reflect.get(fresh, field)
    return before !== value && field !== except && contentOf(before) !== contentOf(value)
  })
  for (const field of changed) Reflect.set(reactive(current), field, Reflect.get(fresh, field))
  return changed
}

/** The value to compare by: the timestamp of a date, the JSON of any other object. */
function contentOf(value: unknown): unknown {
  if (value instanceof Date) return value.getTime()
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : value
}

function instantOf(date: Date | ''): number {
  return date ? date.getTime() : 0
}

function mergeAttendees(target: Attendee[], source: readonly Attendee[]): string[] {
  const changes: string[] = []
  const moves = mergeList(
    target,
    source,
    ({ userid }) => userid,
    (attendee, fresh) => {
      // Keep `user`: the UI fills it in, and responses often leave it out.
      changes.push(...copyFields(attendee, fresh, 'user').map(() => 'attendees'))
    },
  )
  return [...keysOf(moves, 'attendees'), ...changes]
}

function mergeExceptions(
  target: ReservationException[],
  source: readonly ReservationException[],
): string[] {
  const changes: string[] = []
  const moves = mergeList(
    target,
    source,
    ({ occurrenceDate }) => occurrenceDate.getTime(),
    (exception, fresh) => changes.push(...mergeException(exception, fresh)),
  )
  return [...keysOf(moves, 'exceptions'), ...changes]
}

function mergeException(target: ReservationException, fresh: ReservationException): string[] {
  const { differences, locations, locationsearches, ...fields } = fresh
  const changes: string[] = []
  if (differences && target.differences) {
    const { locations: moved, ...others } = differences
    copyFields(target.differences, others)
    for (const part of ['added', 'removed'] as const) {
      const list = target.differences.locations?.[part]
      if (list && moved && simpleTrackedArrayMerge(list, moved[part]))
        changes.push('exceptions-differences-locations')
    }
  } else if (differences) {
    reactive(target).differences = differences
  }
  if (locations && target.locations) {
    if (simpleTrackedArrayMerge(target.locations, locations)) changes.push('exceptions-locations')
  } else if (locations) {
    reactive(target).locations = locations
  }
  if (locationsearches && target.locationsearches) {
    const moves = mergeList(
      target.locationsearches,
      locationsearches,
      ({ searchid }) => searchid,
      copyFields,
    )
    changes.push(...keysOf(moves, 'exceptions-locationsearches'))
  } else if (locationsearches) {
    reactive(target).locationsearches = locationsearches
  }
  return [...changes, ...copyFields(target, fields).map((field) => `exceptions-${field}`)]
}

function mergeFieldValues(target: FieldValue[], source: readonly FieldValue[]): string[] {
  const changes = source.flatMap((fresh, index) => {
    if (contentOf(target[index]) === contentOf(fresh)) return []
    reactive(target)[index] = fresh
    return `fieldvalues-${index}`
  })
  // Drop surplus values, or they would be shown and saved beside the fresh value of the same field.
  // Not if `source` is empty: it may have been loaded without the field definitions.
  if (source.length && source.length < target.length) {
    changes.push(`fieldvalues-${source.length}`)
    reactive(target).splice(source.length)
  }
  return changes
}

function mergeOrders(target: ServiceOrder[], source: readonly ServiceOrder[]): string[] {
  const changes: string[] = []
  const moves = mergeList(
    target,
    source,
    ({ serviceorderid }) => serviceorderid,
    (order, fresh) => {
      const { orderitems, ...fields } = fresh
      const items = mergeList(
        order.orderitems,
        orderitems,
        ({ serviceorderitemid }) => serviceorderitemid,
        (item, { quantity }) => {
          if (copyFields(item, { quantity }).length) changes.push('orderitems')
        },
      )
      changes.push(...keysOf(items, 'orderitems'))
      changes.push(...copyFields(order, fields).map((field) => `orders-${field}`))
    },
  )
  return [...keysOf(moves, 'orders'), ...changes]
}

function mergeRecurrence(
  reservation: ReservationOccurrence,
  fresh: ReservationRecurrence | null,
): string[] {
  const target = reservation.reservationrecurrence
  if (!target || !fresh) {
    if (target === fresh) return []
    reactive(reservation).reservationrecurrence = fresh
    return ['reservationrecurrence']
  }
  const { endby, utcendby, months, recurrenceInstances, ...fields } = { ...fresh }
  const changes: string[] = []
  const isSeries = [target, fresh].some(
    ({ recurrencetype }) => recurrencetype !== RECURRENCE_TYPES.NONE,
  )
  if (isSeries && copyFields(target, { endby }).length) {
    reactive(target).utcendby = utcendby
    changes.push('reservationrecurrence-endby')
  }
  if (simpleTrackedArrayMerge(target.months, months)) changes.push('reservationrecurrence-months')
  copyFields(target, fields)

  const listed = new Map(
    target.recurrenceInstances?.map((instance) => [instance.occurrenceDate.getTime(), instance]),
  )
  for (const instance of recurrenceInstances ?? []) {
    const known = listed.get(instance.occurrenceDate.getTime())
    if (known && contentOf(known) !== contentOf(instance))
      changes.push(`recurrenceInstances-${instance.occurrenceDate}`)
  }
  copyFields(target, { recurrenceInstances: recurrenceInstances ?? [] })
  return changes
}
