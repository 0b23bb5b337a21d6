/**
 * Search words travel in request headers, where `fetch` refuses any character beyond Latin-1 and
 * every line break. Other text goes as its UTF-8 bytes, one character a byte.
 */
export function toHeaderText(text: string) {
  const line = text.replace(/[\0\r\n]+/g, ' ')
  if (isLatin1(line)) return line
  return Array.from(new TextEncoder().encode(line), (byte) => String.fromCharCode(byte)).join('')
}

/** What `toHeaderText` was given, for a server that reads the header. */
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
