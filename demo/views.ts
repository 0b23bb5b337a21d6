/*
 * Answers list requests by running a named view and shaping its rows as the request's headers ask.
 * The order of steps matters: filter and search, sort, reverse, cut out a page, and only then
 * reduce the rows to the wanted fields. So a list can be sorted by a column that isn't returned,
 * and the row count covers all pages.
 */
import { fromHeaderText } from '@/core/server/headerText'
import { notFound, parseJson, Fields, type Call, type Endpoints } from './endpoint'
import { plainLetters } from './plainLetters'

export type Row = Record<string, unknown>

/** Lists that are read by GET, with all conditions in the headers. */
export type Views = Record<string, (call: Call) => Row[]>

export function viewEndpoints(views: Views): Endpoints {
  const byName = new Map(Object.entries(views).map(([name, view]) => [name.toLowerCase(), view]))
  return {
    'GET webapi/reporting/getdata/*': (call) => {
      const view = byName.get(call.rest.toLowerCase())
      if (!view) throw notFound(`There is no view “${call.rest}”.`)
      return answer(view(call), call.headers)
    },
  }
}

function answer(all: Row[], headers: Headers) {
  const read = (name: string) => fromHeaderText(headers.get(name) ?? '')
  const fits = conditionsOf(read('filter'))
  // `filter` makes a new array, so sorting and reversing in place below can't disturb a list that
  // the view shares between calls.
  const rows = all.filter((row) => fits(row) && isFound(row, read))
  const column = read('order.orderby')
  if (column) rows.sort((a, b) => compare(a[column], b[column]))
  if (read('order.ordertype').startsWith('d')) rows.reverse()
  const offset = Number(read('pagination.offset')) || 0
  // A missing count or 0 means all rows.
  const count = Number(read('pagination.count')) || rows.length
  const fields = read('fields').split(',').filter(Boolean)
  const page = rows.slice(offset, offset + count)
  return {
    view: fields.length ? page.map((row) => pick(row, fields)) : page,
    ...(read('withcount') === 'true' && { rowcount: rows.length }),
  }
}

function conditionsOf(filter: string) {
  const parsed = filter ? parseJson(filter) : []
  const conditions = (Array.isArray(parsed) ? parsed : []).map((condition) => {
    const fields = new Fields(condition)
    return {
      field: fields.text('field'),
      takesNull: fields.flag('includenull'),
      values: new Set(fields.list('values').map(String)),
    }
  })
  return (row: Row) =>
    conditions.every(({ field, takesNull, values }) => {
      const value = row[field]
      // Values are compared as strings, so the number 5 fits "5". Null and missing values fit only
      // with `includenull`.
      return value == null ? takesNull : values.has(String(value))
    })
}

/** Whether any of the search columns contains any of the search values; "%" is a wildcard. */
function isFound(row: Row, read: (name: string) => string) {
  const fields = read('searchterm.fields').split(',').filter(Boolean)
  const values = read('searchterm.values').split(',')
  if (!fields.length) return true
  // "des%4" becomes the parts "des" and "4", which must occur in this order.
  const patterns = values.map((value) => value.split('%').map(plainLetters))
  return fields.some((field) => {
    const text = plainLetters(String(row[field] ?? ''))
    return patterns.some((parts) => holdsInOrder(text, parts))
  })
}

function holdsInOrder(text: string, parts: string[]) {
  let from = 0
  return parts.every((part) => {
    const at = text.indexOf(part, from)
    // The next part is sought behind this one, so parts can't overlap.
    from = at + part.length
    return at >= 0
  })
}

function compare(a: unknown, b: unknown) {
  if (typeof a === 'number' && typeof b === 'number') return a - b
  // Numeric collation puts "Desk 9" before "Desk 10".
  return String(a ?? '').localeCompare(String(b ?? ''), 'en', { numeric: true })
}

function pick(row: Row, fields: string[]) {
  return Object.fromEntries(fields.map((field) => [field, row[field]]))
}
