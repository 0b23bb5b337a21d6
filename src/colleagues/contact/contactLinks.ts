/** The `tel:`, `mailto:` and `sms:` links for these people; empty where not possible. */
export function contactLinks(
  people: readonly ({ number?: string | null; email?: string | null } | null)[],
) {
  const numbers = people.flatMap((person) => person?.number || [])
  const emails = people.flatMap((person) => person?.email || [])
  return {
    call: numbers.length === 1 ? `tel:${numbers[0]}` : '',
    email: emails.length ? `mailto:${emails.join(';')}` : '',
    // Only if everybody has a number, so that nobody misses the message.
    message: numbers.length && numbers.length === people.length ? `sms:${numbers.join(';')}` : '',
  }
}
