/*
 * Checks which of the three links each mix of people gets, and how special characters are encoded.
 */
import { expect, test } from 'vitest'
import { contactLinks } from './contactLinks'

const mira = { number: '+441', email: 'm@a.example' }
const jun = { number: '+442', email: 'j@a.example' }
const rosa = { number: null, email: 'r@a.example' }
/**
 * Has characters that could start another field or recipient. Its `%40` must become `%2540`, so
 * that decoding the link restores the address as it was written.
 */
const spy = { number: '+443?body=Hi;+444', email: 's%40b.example?bcc=t@b.example&x#,;' }

test.each([
  ['one person', [mira], 'tel:+441', 'mailto:m@a.example', 'sms:+441'],
  ['two who can all be called', [mira, jun], '', 'mailto:m@a.example;j@a.example', 'sms:+441;+442'],
  ['one of them without a number', [mira, rosa], 'tel:+441', 'mailto:m@a.example;r@a.example', ''],
  [
    'one whose address and number would add to the link',
    [spy, mira],
    '',
    'mailto:s%2540b.example%3Fbcc=t@b.example%26x%23%2C%3B;m@a.example',
    'sms:+443%3Fbody=Hi%3B+444;+441',
  ],
  ['nobody whom one knows', [null], '', '', ''],
])('%s', (_, people, call, email, message) => {
  expect(contactLinks(people)).toEqual({ call, email, message })
})
