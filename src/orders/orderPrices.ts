/*
 * Works out what ordered items cost. Order lines don't name their item, so a line is matched to an
 * item through its option id; `lineCost` then prices the line and `calculateOrderItemTotal`
 * applies the item's minimum, maximum or serving price. Amounts stay separate per currency
 * throughout, because `addUp` groups them by currency id. `itemPrice` needs no order: it describes
 * the item's price before anything is chosen.
 */
import type { ServiceOrderItem } from '@/core/records/reservations/reservation'
import {
  COST_OPTIONS,
  SELECTION_RULES,
  type ServiceItem,
} from '@/core/records/reservations/service'

export interface Amount {
  currencyid: number
  amount: number
}
/** By currency id. */
type Symbols = Readonly<Record<number, string>>

const { MINIMUM, VALUE, MAXIMUM, NO_PRICE } = COST_OPTIONS

/**
 * Undefined if the item has no such option, which is how the other functions recognise a line of
 * another item.
 */
export function optionOf(item: ServiceItem, { serviceitemoptionid }: Partial<ServiceOrderItem>) {
  return item.options?.find((option) => option.serviceitemoptionid === serviceitemoptionid)
}

export function linesOf(item: ServiceItem, lines: readonly ServiceOrderItem[]) {
  return lines.filter((line) => optionOf(item, line))
}

/** An item's cost in an order, per currency; `amounts` is empty if it has no price. */
export function calculateOrderItemTotal(lines: readonly ServiceOrderItem[], item: ServiceItem) {
  const own = linesOf(item, lines)
  const isServed = item.multiselectionoptions === SELECTION_RULES.SERVINGS
  const units = own.reduce((sum, { quantity }) => sum + quantity, 0)
  // Servings are rounded up: 7 units at 6 per serving are 2. A missing or zero size counts as 1,
  // which avoids a division by zero.
  const servings = isServed ? Math.ceil(units / (item.multiselection || 1)) : 1
  // The override is per serving for served items and per item for the others, where `servings` is
  // 1.
  const limit = servings * (item.unitcostoverride ?? 0)

  const costs = addUp(own.flatMap((line) => lineCost(line, item) ?? []))
  const total = costs.reduce((sum, { amount }) => sum + amount, 0)
  const { unitcostoverrideoptions: rule = MINIMUM } = item
  // Two currencies can't be compared with one limit.
  const hasLimit = lines.length > 0 && costs.length < 2 && (total > 0 || !isServed)
  // With lines of 9.00, a minimum of 10 or a maximum of 8 replaces the sum; a minimum of 8 leaves
  // it alone.
  const isAdjusted =
    hasLimit && ((rule === MINIMUM && total < limit) || (rule === MAXIMUM && total > limit))

  // `lineCost` multiplies the override by the units, which is too much for servings: 7 units at 5
  // would be 35, while 2 servings cost 10.
  const isPricedByServing = isServed && rule === VALUE && units > 0
  const amounts =
    isAdjusted || isPricedByServing ? [{ currencyid: ownCurrency(item), amount: limit }] : costs
  return {
    amounts,
    /** If true, show one price for the item and none for its lines. */
    isPricedAsWhole: isAdjusted || (isServed && amounts.some(({ amount }) => amount > 0)),
  }
}

/** The order's total, per currency. */
export function orderTotal(lines: readonly ServiceOrderItem[], items: readonly ServiceItem[]) {
  // Items without a line must be dropped first: the limit applies as soon as `lines` has an entry,
  // so an unordered item with a minimum of 10 would add 10.
  const ordered = items.filter((item) => linesOf(item, lines).length > 0)
  return addUp(ordered.flatMap((item) => calculateOrderItemTotal(lines, item).amounts))
}

export function lineCost(line: ServiceOrderItem, item: ServiceItem): Amount | undefined {
  const option = optionOf(item, line)
  if (!option || item.unitcostoverrideoptions === NO_PRICE) return undefined
  if (item.unitcostoverrideoptions === VALUE)
    return {
      currencyid: ownCurrency(item),
      amount: line.quantity * (item.unitcostoverride ?? 0),
    }
  return { currencyid: option.currencyid, amount: line.quantity * option.unitcost }
}

function ownCurrency({ currencyidoverride, options }: ServiceItem) {
  // With `||` an override of 0 also falls back to the first option's currency; 0 remains if there
  // are no options either.
  return currencyidoverride || (options?.[0]?.currencyid ?? 0)
}

function addUp(amounts: readonly Amount[]): Amount[] {
  const sums = new Map<number, number>()
  for (const { currencyid, amount } of amounts)
    sums.set(currencyid, (sums.get(currencyid) ?? 0) + amount)
  return [...sums].map(([currencyid, amount]) => ({ currencyid, amount }))
}

/** "€12.50"; without a symbol if the currency is unknown. */
export function money({ currencyid, amount }: Amount, symbols: Symbols) {
  // Rounding to two decimals waits until here, so sums are built from the unrounded amounts.
  return `${symbols[currencyid] ?? ''}${amount.toFixed(2)}`
}

/** "€1.00 - 3.00": from the cheapest option to the dearest one. */
export function itemPrice(item: ServiceItem, symbols: Symbols): string {
  const { options = [], unitcostoverrideoptions: rule } = item
  if (rule === NO_PRICE) return ''
  if (rule === VALUE || !options.length)
    return money({ currencyid: ownCurrency(item), amount: item.unitcostoverride ?? 0 }, symbols)
  // One range per currency, in the order in which the options first mention them.
  return [...new Set(options.map(({ currencyid }) => currencyid))]
    .map((currencyid) => {
      const costs = options.filter((option) => option.currencyid === currencyid)
      const [least, most] = [Math.min, Math.max].map((end) =>
        end(...costs.map(({ unitcost }) => unitcost)),
      )
      const from = money({ currencyid, amount: least ?? 0 }, symbols)
      // Equal ends collapse to one price, and the symbol isn't repeated after the dash.
      return most === least ? from : `${from} - ${most?.toFixed(2)}`
    })
    .join(', ')
}
