/** Removes the item if it is in the list, else appends it. */
export function toggled<Item>(list: readonly Item[], item: Item) {
  return list.includes(item) ? list.filter((other) => other !== item) : [...list, item]
}
