import { expect, test } from 'vitest'
import { contactLinks } from './contactLinks'

const mira = { number: '+441', email: 'm@a.example' }
const jun = { number: '+442', email: 'j@a.example' }
const rosa = { number: null, email: 'r@a.example' }

test.each([
  ['one person', [mira], 'tel:+441', 'mailto:m@a.example', 'sms:+441'],
  ['two who can all be called', [mira, jun], '', 'mailto:m@a.example;j@a.example', 'sms:+441;+442'],
  ['one of them without a number', [mira, rosa], 'tel:+441', 'mailto:m@a.example;r@a.example', ''],
  ['nobody whom one knows', [null], '', '', ''],
])('%s', (_, people, call, email, message) => {
  expect(contactLinks(people)).toEqual({ call, email, message })
})
