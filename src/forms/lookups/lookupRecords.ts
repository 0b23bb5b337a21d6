/** Any record can be an option; the select is told which fields hold its value and its text. */
export type LookupRecord = object

/** The value of a typed record that isn't saved yet. */
const NEW = -1

/** The entry that offers to make a new record of the searched text. */
export interface Suggestion {
  __isSuggestion__: true
  __value__: string
  text: string
}

export function isSuggestion(option: LookupRecord): option is Suggestion {
  return '__isSuggestion__' in option
}

export function fieldOf(record: LookupRecord, name: string): unknown {
  return Reflect.get(record, name)
}

export function newRecord(text: string, valueField: string): LookupRecord {
  return { displayfield: text, [valueField]: NEW }
}

function isNewRecord(value: unknown, valueField: string): value is LookupRecord {
  return typeof value === 'object' && value !== null && fieldOf(value, valueField) === NEW
}

/**
 * The selected records. With `multiple`, a value that matches no option (yet) gets a stub record,
 * so that a change doesn't drop it.
 */
export function chosenRecords(
  value: unknown,
  options: readonly LookupRecord[],
  valueField: string,
  multiple = false,
): LookupRecord[] {
  if (isNewRecord(value, valueField)) return [value]
  const valueOf = (option: LookupRecord) => fieldOf(option, valueField)
  if (!multiple) return options.filter((option) => valueOf(option) === value).slice(0, 1)

  const values: unknown[] = Array.isArray(value) ? value : []
  const known = options.filter((option) => values.includes(valueOf(option)))
  const unknown = values.filter(
    (each) => !isNewRecord(each, valueField) && !known.some((option) => valueOf(option) === each),
  )
  return [
    ...known,
    ...unknown.map((each) => ({ [valueField]: each })),
    ...values.filter((each) => isNewRecord(each, valueField)),
  ]
}

/** Whether a text contains the term, whatever the letter case and accents. */
export function matches(text: unknown, term: string): boolean {
  return plain(String(text ?? '')).includes(plain(term))
}

function plain(text: string) {
  return text
    .normalize('NFD')
    .replace(/\p{Mn}/gu, '')
    .toUpperCase()
}
