/**
 * Search terms are sent in request headers, where `fetch` rejects line breaks and characters beyond
 * Latin-1. Line breaks become spaces; non-Latin-1 text is encoded as UTF-8, one character per byte.
 */
export function toHeaderText(text: string) {
  const line = text.replace(/[\0\r\n]+/g, ' ')
  if (isLatin1(line)) return line
  return Array.from(new TextEncoder().encode(line), (byte) => String.fromCharCode(byte)).join('')
}

/** Decodes the output of `toHeaderText`, for the demo server. */
export function fromHeaderText(header: string) {
  if (!isLatin1(header)) return header
  try {
    const bytes = Uint8Array.from(header, (character) => character.charCodeAt(0))
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return header
  }
}

function isLatin1(text: string) {
  return Array.from(text).every((character) => character <= '\u00ff')
}
