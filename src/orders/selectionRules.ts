/*
 * Applies an item's selection rule to the quantities in an order: as a hint beforehand, as a
 * message about the current choice, and as the answer to whether one more unit may be added. The
 * count is the sum over the item's own lines, not the number of different options. Texts are
 * returned as keys with parameters, for the caller to translate.
 */
import type { ServiceOrder } from '@/core/records/reservations/reservation'
import {
  SELECTION_RULES,
  type ServiceItem,
  type ServiceItemOption,
} from '@/core/records/reservations/service'
import { linesOf } from './orderPrices'
import { quantityOf } from './serviceOrder'

const { AT_LEAST, EXACTLY, AT_MOST, SERVINGS } = SELECTION_RULES

/** The arguments for `t`: a text key and its parameters. */
type Message = readonly [key: string, numbers: Record<string, number>]

function unitsOf(item: ServiceItem, order: ServiceOrder) {
  return linesOf(item, order.orderitems).reduce((sum, { quantity }) => sum + quantity, 0)
}

/** The item's selection rule; `AT_LEAST` if it has none. */
export function selectionRule({ multiselectionoptions = AT_LEAST }: ServiceItem): number {
  return multiselectionoptions
}

/** The hint that describes the item's selection rule. */
export function selectionHint(item: ServiceItem): Message | undefined {
  // A rule outside this table has no name and so gets no hint.
  const names: Record<number, string> = {
    [AT_LEAST]: 'min-options-hint',
    [EXACTLY]: 'equal-options-hint',
    [AT_MOST]: 'max-options-hint',
    [SERVINGS]: 'total-quantity-hint',
  }
  const name = names[selectionRule(item)]
  if (!name || !item.multiselection) return undefined
  return [`edit-res.order-item-form.${name}`, { optionCount: item.multiselection }]
}

/** An error if the chosen quantities break the item's rule; for full servings, their count. */
export function selectionMessage(item: ServiceItem, order: ServiceOrder): Message | undefined {
  const units = unitsOf(item, order)
  // An item that isn't ordered breaks no rule, even if its rule asks for at least 3 units.
  if (!units) return undefined
  const wanted = item.multiselection ?? 0
  const say = (name: string, numbers: Record<string, number>) =>
    [`edit-res.order-item-form.${name}`, numbers] as const
  switch (selectionRule(item)) {
    case AT_LEAST:
      return units < wanted ? say('min-options-error', { optionCount: wanted }) : undefined
    case EXACTLY:
      return units !== wanted ? say('total-options-error', { optionCount: wanted }) : undefined
    case AT_MOST:
      return units > wanted ? say('max-options-error', { optionCount: wanted }) : undefined
    case SERVINGS: {
      // 7 units at 6 per serving need 2 servings, so 12 - 7 = 5 are still to be chosen. Without a
      // size a unit is a serving, and nothing remains.
      const servings = Math.ceil(units / (wanted || 1))
      const remaining = servings * (wanted || 1) - units
      return remaining
        ? say('additional-options-error', { remaining })
        : say('selected-servings-error', { serving: servings })
    }
    default:
      return undefined
  }
}

export function canAddUnit(item: ServiceItem, option: ServiceItemOption, order: ServiceOrder) {
  const { multiselection = 0 } = item
  const rule = selectionRule(item)
  // The option's own limit comes before the item's rule. Without `quantityallowed` the limit is 0,
  // so nothing can be added.
  if (quantityOf(order, option.serviceitemoptionid) >= (option.quantityallowed ?? 0)) return false
  // These two stop at the item's total: with 4 wanted, a fourth unit may be added but not a fifth.
  if (rule === EXACTLY || rule === AT_MOST) return unitsOf(item, order) < multiselection
  // Neither rule has an upper bound; an unknown rule allows no units.
  return rule === AT_LEAST || rule === SERVINGS
}
