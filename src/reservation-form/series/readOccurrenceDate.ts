import { MIN_DATE } from '@/core/codes'

/** The date from a URL if it is in the server's ISO format; `MIN_DATE` means the whole series. */
export function readOccurrenceDate(text: string): string | undefined {
  if (text === MIN_DATE) return text
  const date = new Date(text)
  if (Number.isNaN(date.getTime())) return undefined
  const canonical = (iso: string) => iso.replace(/(\..*)?Z?$/, '')
  return canonical(date.toISOString()) === canonical(text) ? text : undefined
}
