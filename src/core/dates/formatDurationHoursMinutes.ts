/** "05m", "01h", "02h 15m"; nothing for less than a minute. */
export function formatDurationHoursMinutes(start: Date, end: Date): string {
  const total = Math.floor((end.getTime() - start.getTime()) / 60_000)
  const parts = [
    [Math.floor(total / 60), 'h'],
    [total % 60, 'm'],
  ] as const
  return parts
    .filter(([count]) => count > 0)
    .map(([count, unit]) => String(count).padStart(2, '0') + unit)
    .join(' ')
}
