import { DAY, HOUR, MINUTE } from './dates'
import type { Call } from './endpoint'

/** The zones that the organisation's server knows, by its own codes. */
const zones = [
  ['Pacific Standard Time', 'America/Los_Angeles', 'PST', 'Los Angeles, Vancouver'],
  ['Mountain Standard Time', 'America/Denver', 'MST', 'Denver, Calgary'],
  ['Central Standard Time', 'America/Chicago', 'CST', 'Chicago, Winnipeg'],
  ['Eastern Standard Time', 'America/New_York', 'EST', 'New York, Toronto'],
  ['E. South America Standard Time', 'America/Sao_Paulo', 'BRT', 'São Paulo, Rio de Janeiro'],
  ['GMT Standard Time', 'Europe/London', 'GMT', 'London, Dublin, Lisbon'],
  ['W. Europe Standard Time', 'Europe/Berlin', 'CET', 'Berlin, Amsterdam, Stockholm, Rome'],
  ['Romance Standard Time', 'Europe/Paris', 'CET', 'Paris, Brussels, Madrid'],
  ['Central European Standard Time', 'Europe/Warsaw', 'CET', 'Warsaw, Zagreb'],
  ['FLE Standard Time', 'Europe/Helsinki', 'EET', 'Helsinki, Kyiv, Vilnius'],
  ['Turkey Standard Time', 'Europe/Istanbul', 'TRT', 'Istanbul'],
  ['South Africa Standard Time', 'Africa/Johannesburg', 'SAST', 'Johannesburg, Harare'],
  ['W. Central Africa Standard Time', 'Africa/Lagos', 'WAT', 'Lagos, Algiers'],
  ['Arabian Standard Time', 'Asia/Dubai', 'GST', 'Dubai, Muscat'],
  ['India Standard Time', 'Asia/Kolkata', 'IST', 'Mumbai, Delhi, Kolkata'],
  ['Nepal Standard Time', 'Asia/Kathmandu', 'NPT', 'Kathmandu'],
  ['Singapore Standard Time', 'Asia/Singapore', 'SGT', 'Singapore, Kuala Lumpur'],
  ['China Standard Time', 'Asia/Shanghai', 'CST', 'Shanghai, Beijing'],
  ['Tokyo Standard Time', 'Asia/Tokyo', 'JST', 'Tokyo, Osaka'],
  ['AUS Eastern Standard Time', 'Australia/Sydney', 'AEST', 'Sydney, Melbourne'],
  ['New Zealand Standard Time', 'Pacific/Auckland', 'NZST', 'Auckland, Wellington'],
].map(([code = '', ianacode = '', standardcode = '', places = '']) => {
  return { code, ianacode, standardcode, places }
})

export const LONDON = 'GMT Standard Time'
export const BERLIN = 'W. Europe Standard Time'
export const NEW_YORK = 'Eastern Standard Time'
export const KOLKATA = 'India Standard Time'

export function isZone(code: string) {
  return code === 'UTC' || zones.some((zone) => zone.code === code)
}

/** The time zone that a request names, or else the session's. */
export function zoneOf({ body, session }: Call) {
  const zone = body.text('timezone')
  return isZone(zone) ? zone : session.zone
}

export function loadTimeZones() {
  return zones
    .map(({ places, ...zone }) => {
      const offset = offsetAt(Date.now(), zone.code) / HOUR
      return {
        ...zone,
        offset,
        description: describe(offset, places),
        othercodes: longNames(zone.ianacode),
        disabled: false,
      }
    })
    .toSorted((a, b) => a.offset - b.offset)
}

/** The zone's long `Intl` names in summer and winter, by which clients find it in the list. */
function longNames(timeZone: string) {
  const format = new Intl.DateTimeFormat('en-GB', { timeZone, timeZoneName: 'long' })
  const names = [Date.UTC(2025, 6, 21), Date.UTC(2025, 0, 25)].map(
    (moment) => format.formatToParts(moment).find(({ type }) => type === 'timeZoneName')?.value,
  )
  return [...new Set(names)].filter((name) => name !== undefined)
}

function describe(offset: number, places: string) {
  const minutes = Math.abs(offset) * 60
  const clock = [Math.floor(minutes / 60), minutes % 60].map((part) =>
    String(part).padStart(2, '0'),
  )
  return `(UTC${offset < 0 ? '−' : '+'}${clock.join(':')}) ${places}`
}

/**
 * Finds a device's zone from its signature, which has the July and January offsets in hours
 * behind UTC ("Central European Summer Time-2>Central European Standard Time-1").
 */
export function zoneOfSignature(signature: string, preferred: string) {
  const offsets = signature.split('>').map((part) => /[+-][\d.]+$/.exec(part)?.[0])
  const [july, january] = offsets.map((offset) => -Number(offset) * HOUR)
  const year = new Date().getUTCFullYear()
  const fits = (code: string) =>
    offsetAt(Date.UTC(year, 6, 21, 12), code) === july &&
    offsetAt(Date.UTC(year + 1, 0, 25, 12), code) === january
  return fits(preferred) ? preferred : zones.find((zone) => fits(zone.code))?.code
}

const formatters = new Map<string, Intl.DateTimeFormat>()
const offsets = new Map<string, number>()

/** How far a zone's clock is ahead of UTC at an instant. */
export function offsetAt(instant: number, code: string) {
  const zone = zones.find((zone) => zone.code === code)
  if (!zone) return 0
  // Cached per quarter of an hour: offsets only change on UTC quarter hours.
  const quarter = Math.floor(instant / (15 * MINUTE)) * 15 * MINUTE
  const key = `${code}${quarter}`
  let offset = offsets.get(key)
  if (offset === undefined) {
    offset = readClock(quarter, zone.ianacode) - quarter
    offsets.set(key, offset)
  }
  return offset
}

function readClock(instant: number, ianacode: string) {
  let formatter = formatters.get(ianacode)
  if (!formatter) {
    formatter = new Intl.DateTimeFormat('en-GB', {
      timeZone: ianacode,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
    })
    formatters.set(ianacode, formatter)
  }
  const part = Object.fromEntries(
    formatter.formatToParts(instant).map(({ type, value }) => [type, Number(value)]),
  )
  const { year = 0, month = 1, day, hour, minute } = part
  return Date.UTC(year, month - 1, day, hour, minute)
}

/** A zone's wall-clock time at an instant, encoded as if it were UTC. */
export function toClock(instant: number, code: string) {
  return instant + offsetAt(instant, code)
}

/** The instant of a wall-clock time in a zone; the earlier one if that time occurs twice. */
export function toInstant(reading: number, code: string) {
  const before = offsetAt(reading - DAY, code)
  const after = offsetAt(reading + DAY, code)
  const fits = [before, after].find((offset) => offsetAt(reading - offset, code) === offset)
  return reading - (fits ?? before)
}
