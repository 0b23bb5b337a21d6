/** Matches everything except letters, the digits 1 to 9 and word separators. */
const DROPPED = /[^\p{L}1-9 .\-_,#]|[\u{10000}-\u{10FFFF}]/gu
const SEPARATORS = /[\s.\-_,#]+/

/** Up to three characters that stand for a name: "Jean-Luc Picard" gives "JL". */
export function getInitials(name: string | null | undefined): string {
  const words = (name ?? '').replace(DROPPED, '').split(SEPARATORS).filter(Boolean)
  const [first = '', second, third = ''] = words
  const initials =
    second === undefined
      ? // "McDonald" gives "MD".
        first.charAt(0) + (/[^\p{Ll}]/u.exec(first.slice(1))?.[0] ?? first.charAt(1))
      : first.charAt(0) + second.charAt(0) + (/^\d/.exec(third)?.[0] ?? '')
  return initials.toUpperCase()
}
