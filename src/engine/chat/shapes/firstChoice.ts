/** The element to focus: the first control, or its card's Select button if it has one. */
export function firstChoice(within?: Element | null) {
  const first = within?.querySelector<HTMLElement>('button:enabled, textarea')
  return first?.closest('li')?.querySelector<HTMLElement>('[data-takes]') ?? first
}
