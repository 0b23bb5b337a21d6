import type { ServiceOrder } from '@/core/records/reservations/reservation'
import {
  SELECTION_RULES,
  type Service,
  type ServiceItem,
} from '@/core/records/reservations/service'
import { linesOf } from './orderPrices'
import { selectionRule } from './selectionRules'

/** An item, or the heading of the items that follow. */
export type ItemListEntry =
  { key: string; item: ServiceItem } | { key: string; heading: string; isTop: boolean }

/** A service's orderable items as a flat list; a category's items precede its subcategories. */
export function listItems(service: Service, order: ServiceOrder): ItemListEntry[] {
  const offered = (service.items ?? []).filter(
    (item) =>
      item.enabled !== false &&
      (selectionRule(item) === SELECTION_RULES.AT_LEAST ||
        !!item.multiselection ||
        linesOf(item, order.orderitems).length > 0),
  )

  function within(parent: number): ItemListEntry[] {
    const own = offered
      .filter(({ servicecategoryid }) => servicecategoryid === parent)
      .map((item) => ({ key: `item ${item.serviceitemid}`, item }))
    const categories = (service.itemCategories ?? []).filter(
      // Id 0 is the top level: skip a category with that id, which could recurse forever.
      ({ servicecategoryid: id, parentid }) => id && (parentid ?? 0) === parent,
    )
    return [
      ...own,
      ...categories.flatMap(({ servicecategoryid: id, name }) => [
        ...(offered.some(({ servicecategoryid }) => servicecategoryid === id)
          ? [{ key: `category ${id}`, heading: name, isTop: !parent }]
          : []),
        ...within(id),
      ]),
    ]
  }
  return within(0)
}
