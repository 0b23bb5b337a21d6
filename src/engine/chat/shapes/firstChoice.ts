/** Where the keyboard goes on: the first answer there, of a card the button that takes it. */
export function firstChoice(within?: Element | null) {
  const first = within?.querySelector<HTMLElement>('button:enabled, textarea')
  return first?.closest('li')?.querySelector<HTMLElement>('[data-takes]') ?? first
}
