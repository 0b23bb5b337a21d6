import { expect, test } from 'vitest'
import { editableDate, readTypedDate } from './typedDate'

const today = new Date(2025, 5, 1, 15, 30)

test.each([
  ['5/6/25', 'M/d/yyyy', new Date(2025, 4, 6)],
  ['5/6/2025', 'M/d/yyyy', new Date(2025, 4, 6)],
  [' 6.5.25 ', 'd.M.yyyy', new Date(2025, 4, 6)],
  ['06/05/1999', 'dd/MM/yyyy', new Date(1999, 4, 6)],
  ['5/6/99', 'M/d/yyyy', new Date(1999, 4, 6)],
  ['۵/۶/٢٠٢٥', 'M/d/yyyy', new Date(2025, 4, 6)],
  ['5/6', 'M/d/yyyy', undefined],
  ['31/2/2025', 'd/M/yyyy', undefined],
  ['tomorrow', 'M/d/yyyy', undefined],
])('%j in %s', (text, pattern, expected) => {
  const date = readTypedDate(text, pattern, today)
  expect(date).toEqual(expected)
  if (date) expect(readTypedDate(editableDate(date, pattern), pattern, today)).toEqual(date)
})
