import { format, isValid, parse } from 'date-fns'
import { latinDigits } from './latinDigits'

/** The date written in the culture's short pattern, which is what a person edits. */
export function editableDate(date: Date | null | undefined, shortPattern: string): string {
  return date && isValid(date) ? format(date, shortPattern) : ''
}

/**
 * Reads a typed date. A year of two digits lies within fifty years of the current one; a text that
 * doesn't fit the culture's short pattern is no date.
 */
export function readTypedDate(text: string, shortPattern: string, today = new Date()) {
  const patterns = [shortPattern.replace('yyyy', 'yy'), shortPattern]
  const typed = latinDigits(text.trim())
  return patterns.map((pattern) => parse(typed, pattern, today)).find((date) => isValid(date))
}
