/** The `tel:`, `mailto:` and `sms:` links for these people; empty where not possible. */
export function contactLinks(
  people: readonly ({ number?: string | null; email?: string | null } | null)[],
) {
  const numbers = people.flatMap((person) => person?.number || [])
  const emails = people.flatMap((person) => person?.email || [])
  return {
    call: numbers.length === 1 ? `tel:${numbers[0]}` : '',
    email: emails.length ? `mailto:${joined(emails)}` : '',
    // Only if everybody has a number, so that nobody misses the message.
    message: numbers.length && numbers.length === people.length ? `sms:${joined(numbers)}` : '',
  }
}

/** Encodes what would otherwise begin another address or add fields, such as a hidden recipient. */
function joined(addresses: readonly string[]) {
  return addresses.map((address) => address.replace(/[%?&#;,]/g, encodeURIComponent)).join(';')
}
