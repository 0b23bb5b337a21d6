import { MIN_DATE } from '@/core/codes'

/** The date in an address, if it is a moment as the server writes it; `MIN_DATE` names a whole series. */
export function readOccurrenceDate(text: string): string | undefined {
  if (text === MIN_DATE) return text
  const date = new Date(text)
  if (Number.isNaN(date.getTime())) return undefined
  const canonical = (iso: string) => iso.replace(/(\..*)?Z?$/, '')
  return canonical(date.toISOString()) === canonical(text) ? text : undefined
}
