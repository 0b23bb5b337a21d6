import { expect, test } from 'vitest'
import { fromHeaderText, toHeaderText } from './headerText'

test.each([
  ['Meeting room', 'Meeting room'],
  ['Café Zürich', 'Café Zürich'],
  ['Łódź', 'Å\u0081Ã³dÅº'],
  ['会議室', 'ä¼\u009aè\u00ad°å®¤'],
])('%s can be a header and is read back', (text, header) => {
  expect(toHeaderText(text)).toBe(header)
  expect(new Headers({ value: toHeaderText(text) }).get('value')).toBe(header)
  expect(fromHeaderText(header)).toBe(text)
})

test('a pasted line break does not stop a search', () => {
  expect(toHeaderText('Desk 4\r\nNorth')).toBe('Desk 4 North')
})
