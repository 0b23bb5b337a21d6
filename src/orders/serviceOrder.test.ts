/*
 * Checks how orders are built and changed, how their delivery time follows the reservation, and
 * what the selection rules and the item list make of them. Orders are made with `newOrder` and the
 * `with…` functions rather than written out, so those are exercised throughout. In these cases
 * delivery link 1 counts from the start, 2 is a fixed time and 3 counts back from the end.
 */
import { expect, test } from 'vitest'
import type { ServiceItem } from '@/core/records/reservations/service'
import { listItems } from './listItems'
import { canAddUnit, selectionMessage } from './selectionRules'
import {
  deliveryTime,
  followReservation,
  newOrder,
  withDelivery,
  withQuantity,
} from './serviceOrder'

/**
 * Months count from 0, so this is May 2027, and day 3 is a Monday.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2027, 4, day, hour, minute)
const reservation = { startdate: at(3, 9), enddate: at(3, 17) }

test('an order is sent with minutes or with a time, never with both', () => {
  const order = withQuantity(newOrder(7), 42, 2)
  const relative = withDelivery(order, 3, 15)
  expect(relative).toEqual({
    serviceid: 7,
    serviceorderid: -1,
    servingtime: 15,
    servingtimeoptions: 3,
    orderitems: [{ serviceorderitemid: 0, serviceitemoptionid: 42, quantity: 2 }],
  })
  // 15 minutes before the end at 17:00.
  expect(deliveryTime(relative, reservation)).toEqual(at(3, 16, 45))
  const fixed = withDelivery(relative, 2, at(3, 12))
  // Switching between the kinds of delivery time must remove the former value in both directions.
  expect(fixed).not.toHaveProperty('servingtime')
  expect(withDelivery(fixed, 1, 30)).not.toHaveProperty('servingtimedate')
  // A quantity of 0 removes the line instead of keeping it with 0.
  expect(withQuantity(order, 42, 0).orderitems).toEqual([])
})

// The expected time changes in the first and last case only. 08:00 stays, although it is before
// the start, because it is on the first day. After an overnight end, 23:00 on the 4th is neither
// on the first day nor within the reservation, so it goes back to the 3rd.
test.for([
  ['moved to Tuesday', at(3, 10, 30), at(4, 9), at(4, 17), at(4, 10, 30)],
  ['before the start', at(3, 8), at(3, 9), at(3, 17), at(3, 8)],
  ['on the second of three days', at(4, 12), at(3, 9), at(5, 17), at(4, 12)],
  ['after an overnight end', at(4, 23), at(3, 22), at(4, 2), at(3, 23)],
] as const)('a fixed time %s', ([, time, startdate, enddate, expected]) => {
  const order = withDelivery(newOrder(7), 2, time)
  const [moved] = followReservation([order], { startdate, enddate })
  expect(moved?.servingtimedate).toEqual(expected)
})

const options = [1, 2].map((serviceitemoptionid) => ({
  serviceitemoptionid,
  name: 'Bowl',
  unitcost: 1,
  currencyid: 1,
  quantityallowed: 10,
}))
const base: ServiceItem = {
  serviceid: 7,
  servicecategoryid: 0,
  serviceitemid: 1,
  name: 'Lunch',
  enabled: true,
  options,
}

// Each row has the rule, its number, the quantities of two options, the message and whether option
// 1 can take another unit. In the last row the size 0 makes every unit a serving, and the option's
// own limit of 10 stops the adding.
test.for([
  [1, 3, [1, 1], 'min-options-error', { optionCount: 3 }, true],
  [1, 3, [2, 1], undefined, undefined, true],
  [2, 4, [2, 2], undefined, undefined, false],
  [2, 4, [5, 0], 'total-options-error', { optionCount: 4 }, false],
  [3, 2, [5, 0], 'max-options-error', { optionCount: 2 }, false],
  [4, 6, [5, 2], 'additional-options-error', { remaining: 5 }, true],
  [4, 6, [6, 6], 'selected-servings-error', { serving: 2 }, true],
  [4, 0, [10, 0], 'selected-servings-error', { serving: 10 }, false],
] as const)('rule %i with %i, %o chosen', ([rule, units, [one, two], name, numbers, canAdd]) => {
  const item = { ...base, multiselectionoptions: rule, multiselection: units }
  const order = withQuantity(withQuantity(newOrder(7), 1, one), 2, two)
  const message = selectionMessage(item, order)
  // Without a name the expected message is `undefined`.
  expect(message).toEqual(name && [`edit-res.order-item-form.${name}`, numbers])
  expect(options[0] && canAddUnit(item, options[0], order)).toBe(canAdd)
})

test('items come before the categories of their level, and only headings with items', () => {
  const item = (id: number, servicecategoryid: number, more: Partial<ServiceItem> = {}) => ({
    ...base,
    serviceitemid: id,
    servicecategoryid,
    multiselectionoptions: 1,
    ...more,
  })
  // Item 25 is disabled, and item 6 is in a category whose parent 99 can't be reached from the
  // top. Item 8 has rule 2 with no number and no ordered line, whereas item 9 has no rule and so
  // counts as at-least.
  const service = {
    id: 7,
    name: 'Catering',
    servicetype: 2,
    itemCategories: [
      { servicecategoryid: 1, parentid: 0, name: 'Food' },
      { servicecategoryid: 12, parentid: 1, name: 'Lunch' },
      { servicecategoryid: 3, parentid: 99, name: 'Lost' },
    ],
    items: [
      item(5, 12),
      item(25, 1, { enabled: false }),
      item(4, 0),
      item(6, 3),
      item(8, 0, { multiselectionoptions: 2, options: [] }),
      item(9, 0, { multiselectionoptions: undefined }),
    ],
  }
  // Category 1 gets no heading, since its one item is disabled, yet its subcategory 12 is still
  // listed.
  expect(listItems(service, newOrder(7)).map(({ key }) => key)).toEqual([
    'item 4',
    'item 9',
    'category 12',
    'item 5',
  ])
  expect(listItems({ ...service, items: undefined }, newOrder(7))).toEqual([])
})
