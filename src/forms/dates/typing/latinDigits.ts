/** Arabic, Persian and Japanese keyboards write digits of their own; the last four bits are the value. */
export function latinDigits(text: string): string {
  return text.replace(/[٠-٩۰-۹０-９]/g, (digit) => String(digit.charCodeAt(0) & 15))
}
