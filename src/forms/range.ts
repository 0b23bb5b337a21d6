import { custom, nullish } from 'valibot'

export interface DateRange {
  lower: Date | string | null
  upper: Date | string | null
}

const timeOf = (date: unknown) => (date ? new Date(date as Date | string).getTime() : NaN)

/** Schema of an optional date range, which must end after it starts. */
export function range(message = 'Range is wrong') {
  return nullish(
    custom<DateRange>((value) => {
      if (!value || typeof value !== 'object') return !value
      return timeOf(Reflect.get(value, 'lower')) < timeOf(Reflect.get(value, 'upper'))
    }, message),
  )
}
