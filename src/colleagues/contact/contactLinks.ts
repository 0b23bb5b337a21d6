/** How the device's own apps reach people; empty where that is impossible. */
export function contactLinks(
  people: readonly ({ number?: string | null; email?: string | null } | null)[],
) {
  const numbers = people.flatMap((person) => person?.number || [])
  const emails = people.flatMap((person) => person?.email || [])
  return {
    call: numbers.length === 1 ? `tel:${numbers[0]}` : '',
    email: emails.length ? `mailto:${emails.join(';')}` : '',
    // Whoever can't be reached would miss what the others are told.
    message: numbers.length && numbers.length === people.length ? `sms:${numbers.join(';')}` : '',
  }
}
