import { getDateFormatLocale } from './formatTime'

/** "05m", "01h", "02h 15m"; nothing for less than a minute. */
export function formatDurationHoursMinutes(start: Date, end: Date): string {
  const total = Math.floor((end.getTime() - start.getTime()) / 60_000)
  const parts = [
    [Math.floor(total / 60), unitLetters('hour', 'h')],
    [total % 60, unitLetters('minute', 'm')],
  ] as const
  return parts
    .filter(([count]) => count > 0)
    .map(([count, unit]) => String(count).padStart(2, '0') + unit)
    .join(' ')
}

/** The unit's suffix. Non-Latin scripts get their own, since a Latin letter breaks up the text. */
function unitLetters(unit: 'hour' | 'minute', latin: string) {
  const own = new Intl.NumberFormat(getDateFormatLocale(), {
    style: 'unit',
    unit,
    unitDisplay: 'narrow',
  })
    .formatToParts(2)
    .find(({ type }) => type === 'unit')?.value
  return !own || /^\p{Script=Latin}/u.test(own) ? latin : `\u00a0${own}`
}
