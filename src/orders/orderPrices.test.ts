/*
 * Checks the price arithmetic: what one item costs in an order, what a whole order costs per
 * currency, and the price range shown before anything is chosen. The `item` and `lines` helpers
 * number options by position, so the first quantity belongs to the first cost. Results are
 * compared as formatted text where possible, which covers `money` as well.
 */
import { expect, test } from 'vitest'
import type { ServiceItem } from '@/core/records/reservations/service'
import { calculateOrderItemTotal, itemPrice, lineCost, money, orderTotal } from './orderPrices'

const symbols = { 1: '€', 2: '$' }

/** An item with one option per cost, in euros; the option ids count from 1. */
function item(more: Partial<ServiceItem>, ...costs: number[]): ServiceItem {
  return {
    serviceid: 7,
    servicecategoryid: 0,
    serviceitemid: 5,
    name: 'Lunch',
    enabled: true,
    multiselectionoptions: 1,
    unitcostoverrideoptions: 0,
    currencyidoverride: 1,
    options: costs.map((unitcost, index) => ({
      serviceitemoptionid: index + 1,
      name: `Option ${index + 1}`,
      unitcost,
      currencyid: 1,
    })),
    ...more,
  }
}

/**
 * Option ids follow the position: `lines(2, 1)` orders two of option 1 and one of option 2.
 */
function lines(...quantities: number[]) {
  return quantities.map((quantity, index) => ({
    serviceorderitemid: 0,
    serviceitemoptionid: index + 1,
    quantity,
  }))
}

/**
 * Rule 4 sells by the serving, here of 6 units, so 4 + 3 = 7 units make 2 servings.
 */
const servings = { multiselectionoptions: 4, multiselection: 6 }

// Without servings, 2 × 2.50 + 1 × 4.00 = 9.00 is raised to a minimum of 10 or cut to a maximum of
// 8. With servings the override counts per serving: a minimum of 6 gives 2 × 6 = 12, above the
// 10.50 of the lines. A minimum doesn't touch a served item that costs nothing, nor an empty
// order.
test.for([
  [{}, [2.5, 4], [2, 1], '€9.00', false],
  [{ unitcostoverrideoptions: 1, unitcostoverride: 10 }, [2.5, 4], [2, 1], '€10.00', true],
  [{ unitcostoverrideoptions: 1, unitcostoverride: 8 }, [2.5, 4], [2, 1], '€9.00', false],
  [{ unitcostoverrideoptions: 3, unitcostoverride: 8 }, [2.5, 4], [2, 1], '€8.00', true],
  [{ unitcostoverrideoptions: 2, unitcostoverride: 3 }, [2.5, 4], [2, 1], '€9.00', false],
  [{ unitcostoverrideoptions: 4 }, [2.5, 4], [2, 1], '', false],
  [{ unitcostoverrideoptions: 1, unitcostoverride: 10 }, [0], [1], '€10.00', true],
  [servings, [1.5, 1.5], [4, 3], '€10.50', true],
  [
    { ...servings, unitcostoverrideoptions: 2, unitcostoverride: 5 },
    [1.5, 1.5],
    [4, 3],
    '€10.00',
    true,
  ],
  [
    { ...servings, unitcostoverrideoptions: 1, unitcostoverride: 6 },
    [1.5, 1.5],
    [4, 3],
    '€12.00',
    true,
  ],
  [
    { ...servings, unitcostoverrideoptions: 3, unitcostoverride: 5 },
    [1.5, 1.5],
    [4, 3],
    '€10.00',
    true,
  ],
  [{ ...servings, unitcostoverrideoptions: 1, unitcostoverride: 6 }, [0], [1], '€0.00', false],
  [
    { unitcostoverrideoptions: 1, unitcostoverride: 9, currencyidoverride: 2 },
    [1],
    [1],
    '$9.00',
    true,
  ],
  [{ unitcostoverrideoptions: 1, unitcostoverride: 10 }, [1], [], '', false],
] as const)('%o with options at %o, %o ordered: %s', ([more, costs, ordered, price, isWhole]) => {
  const total = calculateOrderItemTotal(lines(...ordered), item(more, ...costs))
  // An item without a price has no amounts, so the joined text is empty.
  expect(total.amounts.map((amount) => money(amount, symbols)).join()).toBe(price)
  expect(total.isPricedAsWhole).toBe(isWhole)
})

test('euros and dollars are never added up, and what is unknown or without a price costs nothing', () => {
  const inDollars = item({ serviceitemid: 6 })
  inDollars.options = [{ serviceitemoptionid: 2, name: 'Bagels', unitcost: 21, currencyid: 2 }]
  const free = item({ serviceitemid: 8, unitcostoverrideoptions: 4 })
  free.options = [{ serviceitemoptionid: 3, name: 'Water', unitcost: 99, currencyid: 1 }]
  // Option 4 belongs to none of the items, so its 7 units must not count.
  const ordered = lines(2, 1, 5, 7)
  expect(orderTotal(ordered, [item({}, 2.5), inDollars, free])).toEqual([
    { currencyid: 1, amount: 5 },
    { currencyid: 2, amount: 21 },
  ])
  // Option 3 is in `free` but has no price there; the other three lines aren't its options at all.
  expect(ordered.map((line) => lineCost(line, free))).toEqual(Array(4).fill(undefined))
})

// The fourth case has no options, so the override is the price, and currency 9 has no symbol.
test.for([
  [{}, [3, 1, 2], '€1.00 - 3.00'],
  [{}, [2, 2], '€2.00'],
  [{ unitcostoverrideoptions: 2, unitcostoverride: 4 }, [1, 2], '€4.00'],
  [{ unitcostoverride: 6, currencyidoverride: 9 }, [], '6.00'],
  [{ unitcostoverrideoptions: 4 }, [1], ''],
] as const)('%o with options at %o is offered for "%s"', ([more, costs, price]) => {
  expect(itemPrice(item(more, ...costs), symbols)).toBe(price)
})
