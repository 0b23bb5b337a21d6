import { expect, test } from 'vitest'
import { emailValidatorRegex, tokenValidatorRegex, urlValidatorRegex } from './regexValidation'

test.each([
  [
    emailValidatorRegex,
    'To mira@demo.example, jun.k@a-b.example.',
    ['mira@demo.example', 'jun.k@a-b.example'],
  ],
  [emailValidatorRegex, 'mira@demo', null],
  [tokenValidatorRegex, 'ab-1.c_=.', ['ab-1.c_=.']],
  [tokenValidatorRegex, 'ab.cd.e+/f', ['ab.cd.e+/f']],
  [tokenValidatorRegex, 'ab', null],
  [urlValidatorRegex, 'see HTTPS://demo.test/a?b=1 now', ['HTTPS://demo.test/a?b=1']],
])('%s in "%s"', (pattern, text, found) => {
  expect(text.match(pattern)).toEqual(found)
})
