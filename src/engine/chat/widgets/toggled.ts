/** The list without the item, or with it at the end. */
export function toggled<Item>(list: readonly Item[], item: Item) {
  return list.includes(item) ? list.filter((other) => other !== item) : [...list, item]
}
