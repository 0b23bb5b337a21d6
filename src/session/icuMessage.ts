/** The number that "#" stands for directly inside a plural; undefined elsewhere. */
type Count = number | undefined

/**
 * Fills an ICU message: named values, plurals, choices, numbers and dates. A library for it would be a
 * twentieth of all that a phone has to fetch before the agenda. Throws where the message is malformed.
 */
export function fillIcuMessage(text: string, locale: string, values: Record<string, unknown>) {
  let at = 0
  const filled = readText()
  if (at < text.length) throw new Error(`“${text}” closes a brace that it has not opened`)
  return filled

  function readText(count?: Count) {
    let read = ''
    while (at < text.length && text[at] !== '}') {
      const sign = text[at++]
      if (sign === '{') read += readArgument()
      else if (sign === "'") read += readApostrophe(count)
      else if (sign === '#' && count !== undefined) read += formatNumber(count)
      else read += sign
    }
    return read
  }

  /** A lone apostrophe is literal, two make one, and one before ICU syntax opens a quote. */
  function readApostrophe(count: Count) {
    if (take(/'/y)) return "'"
    const quoted = take(count === undefined ? /([{}](?:[^']|'')*)'?/y : /([{}#](?:[^']|'')*)'?/y)
    return quoted ? quoted[1].replaceAll("''", "'") : "'"
  }

  function readArgument() {
    const [, name, kind] = need(/\s*([^{},\s]+)\s*(?:,\s*(\w+)\s*)?/y)
    if (!kind) {
      need(/\}/y)
      return name in values ? String(values[name] ?? '') : `{${name}}`
    }
    if (!(name in values)) throw new Error(`“${text}” lacks its value “${name}”`)
    const value = values[name]
    if (kind === 'select') return readChoice(undefined, (choices) => choices.get(String(value)))
    if (kind === 'plural' || kind === 'selectordinal') return readPlural(Number(value), kind)
    const [, style] = need(/(?:,\s*(\w+)\s*)?\}/y)
    return kind === 'number'
      ? formatNumber(Number(value), style)
      : formatDate(value as Date | number, kind, style)
  }

  function readPlural(number: number, kind: 'plural' | 'selectordinal') {
    const counted = number - Number(take(/,\s*offset:\s*(\d+)(?=\s)/y)?.[1] ?? 0)
    const type = kind === 'plural' ? 'cardinal' : 'ordinal'
    const form = new Intl.PluralRules(locale, { type }).select(counted)
    return readChoice(counted, (choices) => choices.get(`=${number}`) ?? choices.get(form))
  }

  function readChoice(count: Count, choose: (choices: Map<string, string>) => string | undefined) {
    take(/,/y)
    const choices = new Map<string, string>()
    let next: RegExpExecArray | null
    while ((next = take(/\s*([^\s{}]+)\s*\{/y))) {
      choices.set(next[1], readText(count))
      need(/\}/y)
    }
    need(/\s*\}/y)
    return choose(choices) ?? choices.get('other') ?? ''
  }

  function formatNumber(number: number, style?: string) {
    const options: Intl.NumberFormatOptions =
      style === 'percent' ? { style } : style === 'integer' ? { maximumFractionDigits: 0 } : {}
    return number.toLocaleString(locale, options)
  }

  function formatDate(date: Date | number, kind: string, style = 'medium') {
    const options = { [kind === 'time' ? 'timeStyle' : 'dateStyle']: style }
    return new Intl.DateTimeFormat(locale, options).format(date)
  }

  function take(pattern: RegExp) {
    pattern.lastIndex = at
    const found = pattern.exec(text)
    if (found) at = pattern.lastIndex
    return found
  }

  function need(pattern: RegExp) {
    const found = take(pattern)
    if (!found) throw new Error(`“${text}” can’t be read from “${text.slice(at)}” on`)
    return found
  }
}
