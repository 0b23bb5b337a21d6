/**
 * Describes the device's zone by its names and offsets in July and January, so that the server can
 * find its own code for it: "Central European Summer Time-2>Central European Standard Time-1".
 */
export function getDeviceTimezoneSignature(): string {
  const year = new Date().getFullYear()
  return [new Date(year, 6, 21, 12), new Date(year + 1, 0, 25, 12)]
    .map((date) => {
      // Hours behind UTC: negative east of it.
      const offset = date.getTimezoneOffset() / 60
      return `${zoneName(date)}${offset >= 0 ? '+' : ''}${offset}`
    })
    .join('>')
}

function zoneName(date: Date): string {
  const [, ...name] = date.toLocaleDateString('en-GB', { timeZoneName: 'long' }).split(',')
  return name.join(',').trim() || (/\(([^)]*)\)/.exec(date.toString())?.[1] ?? '')
}
