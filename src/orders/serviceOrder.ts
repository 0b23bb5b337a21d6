/*
 * Builds and changes service orders without modifying the ones passed in. A delivery time is
 * stored either as minutes relative to the start or end, or as a fixed date, and
 * `servingtimeoptions` says which; `deliveryTime` turns both into a date. `withDelivery` keeps the
 * two forms apart, and `followReservation` relies on it when a reservation moves.
 */
import { isSameDate, startOfDay } from '@/core/dates/calendar'
import { plusMinutes } from '@/core/dates/wallMinutes'
import type { ReservationOccurrence, ServiceOrder } from '@/core/records/reservations/reservation'
import { DELIVERY_LINKS } from '@/core/records/reservations/service'

const { AFTER_START, FIXED, BEFORE_END } = DELIVERY_LINKS

export type DeliveryLink = (typeof DELIVERY_LINKS)[keyof typeof DELIVERY_LINKS]
export type OrderedFor = Pick<ReservationOccurrence, 'startdate' | 'enddate'>

export function newOrder(serviceid: number): ServiceOrder {
  return {
    serviceid,
    serviceorderid: -1,
    servingtime: 0,
    servingtimeoptions: AFTER_START,
    orderitems: [],
  }
}

export function quantityOf({ orderitems }: ServiceOrder, optionId: number): number {
  return orderitems.find((line) => line.serviceitemoptionid === optionId)?.quantity ?? 0
}

/**
 * Sets the quantity, not an increase. An existing line keeps its other fields, such as its id; an
 * unknown option gets a new line at the end.
 */
export function withQuantity(
  order: ServiceOrder,
  serviceitemoptionid: number,
  quantity: number,
): ServiceOrder {
  const isIt = (line: { serviceitemoptionid?: number }) =>
    line.serviceitemoptionid === serviceitemoptionid
  const lines = order.orderitems
  if (quantity <= 0) return { ...order, orderitems: lines.filter((line) => !isIt(line)) }
  const orderitems = lines.some(isIt)
    ? lines.map((line) => (isIt(line) ? { ...line, quantity } : line))
    : [...lines, { serviceorderitemid: 0, serviceitemoptionid, quantity }]
  return { ...order, orderitems }
}

/**
 * Any other value, including a missing one, counts as after the start, so callers have three cases
 * to handle.
 */
export function linkOf({ servingtimeoptions }: ServiceOrder): DeliveryLink {
  if (servingtimeoptions === FIXED || servingtimeoptions === BEFORE_END) return servingtimeoptions
  return AFTER_START
}

/** The delivery time, as wall-clock time in the reservation's zone. */
export function deliveryTime(order: ServiceOrder, { startdate, enddate }: OrderedFor): Date {
  const { servingtime = 0, servingtimedate } = order
  switch (linkOf(order)) {
    case FIXED:
      // A fixed order that has no date yet falls back to the start.
      return servingtimedate ?? startdate
    case BEFORE_END:
      return plusMinutes(enddate, -servingtime)
    default:
      return plusMinutes(startdate, servingtime)
  }
}

/** A copy with a new delivery time: minutes after the start or before the end, or a fixed date. */
export function withDelivery(
  order: ServiceOrder,
  servingtimeoptions: DeliveryLink,
  time: number | Date,
): ServiceOrder {
  // The deletions below work on this copy, so the caller's order keeps its fields.
  const changed = { ...order, servingtimeoptions }
  // All three go before one is set; otherwise an order changed from 15 minutes to 12:00 would hold
  // both.
  delete changed.servingtime
  delete changed.servingtimedate
  delete changed.utcservingtimedate
  return typeof time === 'number'
    ? { ...changed, servingtime: time }
    : { ...changed, servingtimedate: time }
}

/** Moves fixed delivery times to the reservation's first day, unless they fall within it. */
export function followReservation(
  orders: readonly ServiceOrder[],
  { startdate, enddate }: OrderedFor,
): ServiceOrder[] {
  return orders.map((order) => {
    const { servingtimedate: time } = order
    // Relative times move with the reservation by themselves, as `deliveryTime` computes them from
    // its start or end.
    if (linkOf(order) !== FIXED || !time) return order
    // The same day is enough, even before the start: 08:00 stays for a reservation from 09:00. On
    // later days the time must lie within the reservation.
    if (isSameDate(time, startdate) || (time >= startdate && time <= enddate)) return order
    const moved = startOfDay(startdate)
    // Hours and minutes are kept: 10:30 on Monday becomes 10:30 on Tuesday.
    moved.setHours(time.getHours(), time.getMinutes())
    return withDelivery(order, FIXED, moved)
  })
}
