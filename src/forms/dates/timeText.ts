import { latinDigits } from './typing/latinDigits'

/** The culture's AM and PM designators. */
export interface TimeFormat {
  am: string
  pm: string
}

export interface ShownTime {
  /** The text that the field showed before. */
  text: string
  /** The time behind that text; decides AM or PM if the text contains neither designator. */
  date?: Date | null
}

/** Whether the pattern has an AM/PM token: the server's "tt" or the formatter's "a". */
function isTwelveHour(timePattern: string): boolean {
  return timePattern.includes('tt') || timePattern.includes('a')
}

/**
 * Normalises a typed time ("9", "930", "21.45", "9pm") to "9:05", or "9:05 PM" in 12-hour cultures.
 * Undefined if it isn't a valid time.
 */
export function normaliseTimeText(
  typed: string,
  timePattern: string,
  format: TimeFormat,
  shown: ShownTime = { text: '' },
): string | undefined {
  const groups = latinDigits(typed).match(/\d+/g)
  if (!groups) return undefined
  const [first = '', second = ''] = groups
  const joined = groups.join('')
  const minutesApart = groups.length === 2 || joined.length > 2
  let hour = Number(groups.length === 2 ? first : minutesApart ? joined.slice(0, -2) : joined)
  const minutes = groups.length === 2 ? second : minutesApart ? joined.slice(-2) : '00'
  const time = () => `${hour}:${minutes.padStart(2, '0')}`
  const valid = /^[0-5]?\d$/.test(minutes)

  if (!isTwelveHour(timePattern)) return valid && hour < 24 ? time() : undefined

  const halves = halvesIn(typed, format)
  let half = halves.length ? halves.join('') : halfShown(shown, format)
  if (hour > 12) {
    hour -= 12
    half = format.pm
  } else if (hour === 0) {
    hour = 12
    half = format.am
  }
  const oneHalf = isSame(half, format.am) || isSame(half, format.pm)
  return valid && hour <= 12 && half && oneHalf ? `${time()} ${half}` : undefined
}

/** The hour (0 to 23) and minute of a normalised time text. */
export function readTimeText(text: string, format: TimeFormat): { hour: number; minute: number } {
  const [time = '', ...half] = text.split(' ')
  const [hour = 0, minute = 0] = time.split(':').map(Number)
  const word = half.join(' ')
  if (isSame(word, format.pm) && hour < 12) return { hour: hour + 12, minute }
  if (isSame(word, format.am) && hour === 12) return { hour: 0, minute }
  return { hour, minute }
}

/** The AM/PM designators in a text: as typed if only the case differs, else the culture's form. */
function halvesIn(text: string, format: TimeFormat): string[] {
  const words = [format.am, format.pm].filter(Boolean)
  if (!words.length) return []
  const matches = text.matchAll(
    new RegExp(words.map((word) => `(${loosely(word)})`).join('|'), 'gi'),
  )
  return Array.from(matches, (match) => {
    const word = words[match.slice(1).findIndex(Boolean)] ?? ''
    return isSame(match[0], word) ? match[0] : word
  })
}

function halfShown({ text, date }: ShownTime, format: TimeFormat): string | undefined {
  if (!text) return undefined
  const [half] = halvesIn(text, format)
  return half ?? (date ? (date.getHours() < 12 ? format.am : format.pm) : undefined)
}

/** A regex source in which "a.m." also matches "a. m." and "AM": platforms and servers differ. */
function loosely(word: string): string {
  const letters = word.replace(/[.\s]/g, '')
  const pattern = Array.from(letters, (letter) => letter.replace(/[^\p{L}\p{N}]/u, '\\$&'))
  return pattern.join('[.\\s]*') + (word.endsWith('.') ? '\\.?' : '')
}

function isSame(a: string | undefined, b: string): boolean {
  return a?.toLowerCase() === b.toLowerCase()
}
