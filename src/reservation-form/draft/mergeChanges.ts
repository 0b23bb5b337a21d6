import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { isSame } from '@/core/records/recordCopy'
import { Attendee } from '@/core/records/people/attendee'
import type {
  ReservationException,
  ReservationOccurrence,
  ServiceOrder,
} from '@/core/records/reservations/reservation'
import { DELIVERY_LINKS } from '@/core/records/reservations/service'
import { linkOf } from '@/orders/serviceOrder'
import { followSeries, seriesFields } from '@/recurrence/occurrences/followSeries'
import { isWholeSeries } from '../series/isWholeSeries'

type Reservation = ReservationOccurrence
type Field = keyof Reservation

/** The three versions of a reservation in a merge. */
export interface Versions<T = Reservation> {
  /** As the form was opened with it. */
  base: T
  /** As the form has it now. */
  mine: T
  /** As the server has it now. */
  theirs: T
}

/** Taken whole from one side: half of each would be a time or a set of places that nobody chose. */
const wholes: { fields: Field[]; content: (reservation: Reservation) => unknown }[] = [
  {
    fields: ['startdate', 'enddate', 'utcstartdate', 'utcenddate', 'timezone'],
    content: ({ startdate, enddate, timezone }) => [startdate, enddate, timezone],
  },
  { fields: ['locations'], content: ({ locations }) => locations.toSorted() },
  {
    fields: ['reservationrecurrence'],
    content: (reservation) =>
      isWholeSeries(reservation)
        ? reservation.reservationrecurrence?.toJSON()
        : reservation.reservationrecurrence?.recurrencetype,
  },
  {
    fields: ['reservationtype'],
    // A new reservation has no type until the server stores it.
    content: ({ reservationtype }) => reservationtype || RESERVATION_TYPE_FLAGS.RESERVATION,
  },
  ...(
    [
      'subject',
      'notes',
      'privacy',
      'showtimeasfree',
      'custompreparationtime',
      'customcleanuptime',
    ] as const
  ).map((field) => ({
    fields: [field],
    content: (reservation: Reservation) => reservation[field],
  })),
]

/**
 * A three-way merge of everything that a save sends. Where both sides have changed the same thing,
 * the form wins if the person has `touched` that field, and the server if only a rule has.
 *
 * `hasNews` tells whether the server has a change that the form lacks. The form's own save, whose
 * answer was lost, is none. Nor are guests' responses and what the server notes on an order, though
 * `merged` takes them over.
 */
export function mergeChanges(versions: Versions, touched: readonly string[]) {
  let hasNews = false

  function choose<T>(sides: Versions<T>, fields: Field[], content: (side: T) => unknown) {
    const { base, mine, theirs } = mapSides(sides, content)
    if (isSame(theirs, base) || isSame(theirs, mine)) return sides.mine
    hasNews = true
    const isMine = fields.some((field) => touched.includes(field)) && !isSame(mine, base)
    return isMine ? sides.mine : sides.theirs
  }

  /** Entry by entry, so that both sides' additions and removals count. */
  function mergeList<T>(
    field: Field,
    list: (side: Reservation) => readonly T[],
    keyOf: (entry: T) => unknown = (entry) => entry,
    content: (entry: T) => unknown = (entry) => entry,
  ) {
    const lists = mapSides(versions, list)
    const keys = new Set([...lists.mine, ...lists.theirs].map(keyOf))
    return [...keys].flatMap((key) =>
      choose(
        mapSides(lists, (entries) => entries.filter((entry) => keyOf(entry) === key)),
        [field],
        (entries) => entries.map(content),
      ),
    )
  }

  const merged: Partial<Reservation> = {}
  for (const { fields, content } of wholes) {
    const side = choose(versions, fields, content)
    Object.assign(merged, Object.fromEntries(fields.map((field) => [field, side[field]])))
  }

  const series = { ...versions.mine, ...merged }
  merged.exceptions = mergeList(
    'exceptions',
    // Either side may have moved the series, and its exceptions with it.
    (side) =>
      seriesFields.every((field) => isSame(side[field], series[field]))
        ? side.exceptions
        : followSeries(side.exceptions, side, series),
    ({ occurrenceDate }) => occurrenceDate.toDateString(),
    exceptionContent,
  )
  merged.attendees = mergeList(
    'attendees',
    ({ attendees }) => attendees,
    ({ userid, user }) => userid ?? user?.email,
    (attendee) => ({ ...attendee.toJSON(), newestresponse: null, newestresponsetype: null }),
  ).map((attendee) => withAnswerOf(versions.theirs, attendee))
  merged.fieldvalues = mergeList(
    'fieldvalues',
    ({ fieldvalues }) => fieldvalues,
    ({ id }) => id,
    ({ value }) => value,
  )
  merged.categories = mergeList('categories', ({ categories }) => categories)
  const services = mergeList('services', ({ services }) => services)
  const orders = asStoredIn(
    versions.theirs,
    mergeList(
      'orders',
      ({ orders }) => orders,
      ({ serviceid }) => serviceid,
      orderContent,
    ),
  )
  // An order that is kept needs its service, which the other side may have taken off.
  const ordered = versions.mine.services.filter((id) => orders.some((own) => own.serviceid === id))
  merged.services = [...new Set([...services, ...ordered])]
  merged.orders = orders

  return { merged, hasNews }
}

function mapSides<T, U>({ base, mine, theirs }: Versions<T>, map: (side: T) => U): Versions<U> {
  return { base: map(base), mine: map(mine), theirs: map(theirs) }
}

function exceptionContent(exception: ReservationException) {
  const { skip, startDate, endDate, custompreparationtime, customcleanuptime } = exception
  const places = exception.locations?.map((place) => (typeof place === 'object' ? place.id : place))
  return [!!skip, startDate, endDate, custompreparationtime, customcleanuptime, places?.toSorted()]
}

/** What a person can set of an order. The server may list its lines in any sequence. */
function orderContent(order: ServiceOrder) {
  const link = linkOf(order)
  const time = link === DELIVERY_LINKS.FIXED ? order.servingtimedate : (order.servingtime ?? 0)
  const lines = order.orderitems.map((line) => `${line.serviceitemoptionid} x ${line.quantity}`)
  return [order.serviceid, link, time, lines.toSorted()]
}

/**
 * Replaces orders with the server's equal copies, which have the current ids and status. No two
 * orders get the same copy: the server would keep only one of them.
 */
function asStoredIn({ orders: stored }: Reservation, orders: readonly ServiceOrder[]) {
  const idOf = ({ serviceorderid }: ServiceOrder) => serviceorderid
  const ids = orders.map(idOf)
  const unclaimed = new Set(stored.filter((copy) => !ids.includes(idOf(copy))))
  return orders.map((order) => {
    const isEqual = (copy: ServiceOrder) => isSame(orderContent(copy), orderContent(order))
    const own = stored.find((copy) => idOf(copy) === idOf(order))
    if (own) return isEqual(own) ? own : order
    const copy = [...unclaimed].find(isEqual)
    if (copy) unclaimed.delete(copy)
    return copy ?? order
  })
}

/** An answer to the invitation is the guest's own, whatever the form has changed about them. */
function withAnswerOf({ attendees }: Reservation, attendee: Attendee) {
  const stored = attendees.find(({ userid }) => !!userid && userid === attendee.userid)
  if (!stored) return attendee
  const { newestresponse, newestresponsetype } = stored
  return new Attendee({ ...attendee, newestresponse, newestresponsetype })
}
