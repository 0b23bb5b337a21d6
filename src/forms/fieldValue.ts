import { FIELD_DATATYPES, type FieldDatatype } from '@/core/codes'
import type { WallClock } from '@/core/dates/clocks'
import { parseServerDate } from '@/core/dates/dates'

/** The parts of a custom field's definition that its input needs. */
export interface AskedField {
  name?: string
  datatype?: FieldDatatype
  /** "{value}" or "{0}" stands for the value. */
  hint?: string
  range?: { min: number; max: number } | null
  source?: readonly { id: number; text: string }[] | null
}

export function fieldHint({ hint, datatype, range }: AskedField, value: unknown): string {
  const shown = datatype === FIELD_DATATYPES.SLIDER ? value || (range?.min ?? 0) : (value ?? 0)
  const text = String(shown)
  // Replacer functions, since "$" is special in a replacement string.
  return (hint ?? '').replace('{value}', () => text).replace('{0}', () => text)
}

/** Reads a date field's value as a wall clock: a stored 09:00 is 09:00 in every zone. */
export function readDateValue(value: unknown): WallClock | null {
  if (!value || (typeof value !== 'string' && !(value instanceof Date))) return null
  const date = parseServerDate(value)
  return Number.isNaN(date.getTime()) ? null : date
}

/** Another day at the same time; without a value, its midnight. */
export function withDay(value: unknown, day: Date): WallClock {
  const time = readDateValue(value)
  return new Date(new Date(day).setHours(time?.getHours() ?? 0, time?.getMinutes() ?? 0, 0, 0))
}

/** Another time on the same day; without a value, today. */
export function withTime(value: unknown, time: Date): WallClock {
  const day = new Date(readDateValue(value) ?? new Date())
  return new Date(day.setHours(time.getHours(), time.getMinutes(), 0, 0))
}

const collators = new Map<string, Intl.Collator>()

/** A list's options in natural order by name: "Room 2" before "Room 10". */
export function sortedOptions({ source }: AskedField, locale: string) {
  let collator = collators.get(locale)
  collator ??= new Intl.Collator(locale, { numeric: true, sensitivity: 'base' })
  collators.set(locale, collator)
  return fieldOptions({ source }).toSorted((a, b) => collator.compare(a.name, b.name))
}

export function fieldOptions({ source }: AskedField) {
  return (source ?? []).map(({ id, text }) => ({ id, name: text, value: text }))
}
