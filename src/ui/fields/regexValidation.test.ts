/*
 * Checks that `match` leaves out the sentence's last full stop, and gives null for a domain
 * without a dot.
 */
import { expect, test } from 'vitest'
import { emailValidatorRegex } from './regexValidation'

test.each([
  ['To mira@demo.example, jun.k@a-b.example.', ['mira@demo.example', 'jun.k@a-b.example']],
  ['mira@demo', null],
])('the addresses in "%s"', (text, found) => {
  expect(text.match(emailValidatorRegex)).toEqual(found)
})
