import { convertASPNETtoDate, parseServerDate, toServerIsoString } from '@/core/dates/dates'

type ServerTime = string | number

/** Parses the start or end of a working day, in any of the servers' formats. */
export function readTimeOfDay(value: ServerTime | null | undefined): Date | null {
  if (value == null || value === '') return null
  const isOlder = typeof value === 'string' && value.startsWith('/Date(')
  const date = isOlder ? convertASPNETtoDate(value, true) : parseServerDate(value, true)
  const time = new Date(date)
  return Number.isNaN(time.getTime()) ? null : time
}

/** Serialises a time in the same format as `former`. */
export function writeTimeOfDay(time: Date, former: ServerTime | null | undefined): ServerTime {
  if (typeof former === 'number') return time.getTime()
  return former?.startsWith('/Date(') ? `/Date(${time.getTime()})/` : toServerIsoString(time, true)
}
