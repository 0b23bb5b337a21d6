import { latinDigits } from './typing/latinDigits'

/** The culture's words for the two halves of the day. */
export interface TimeFormat {
  am: string
  pm: string
}

export interface ShownTime {
  /** The text that the field showed before. */
  text: string
  /** The time behind that text, for cultures whose clock writes other words than the texts say. */
  date?: Date | null
}

/** True for time patterns with a half of the day, in the server's letters ("tt") or the formatter's ("a"). */
function isTwelveHour(timePattern: string): boolean {
  return timePattern.includes('tt') || timePattern.includes('a')
}

/**
 * Turns what a person typed ("9", "930", "21.45", "9pm") into the one form in which a typed time
 * travels: "9:05", or "9:05 PM" in 12-hour cultures. Nothing when it is no time of day.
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

/** The words for half a day in a text, as typed where only the letter case differs. */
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

/** "a.m." also finds "a. m." and "AM": platforms and servers write these words differently. */
function loosely(word: string): string {
  const letters = word.replace(/[.\s]/g, '')
  const pattern = Array.from(letters, (letter) => letter.replace(/[^\p{L}\p{N}]/u, '\\$&'))
  return pattern.join('[.\\s]*') + (word.endsWith('.') ? '\\.?' : '')
}

function isSame(a: string | undefined, b: string): boolean {
  return a?.toLowerCase() === b.toLowerCase()
}
