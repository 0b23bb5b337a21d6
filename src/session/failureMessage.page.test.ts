import { expect, test } from 'vitest'
import { NoAnswerError } from '@/core/server/transport'
import { failureMessage } from './failureMessage'

const unreachable = expect.stringContaining('the server doesn’t answer')

test.each([
  ['no connection', new TypeError('Failed to fetch'), unreachable],
  ['a page of a proxy', new NoAnswerError(200), unreachable],
  ['a server that is out of order', { status: 503 }, unreachable],
  ['the server’s words', { status: 500, message: 'Closed today' }, 'Closed today'],
  ['a reason that has a text here', { status: 500, keyMap: 'login.title' }, 'Sign in'],
  ['a refusal without a word', { status: 403 }, expect.stringContaining('try again')],
  ['nothing', undefined, ''],
])('people are told of %s', (_, failure, message) => {
  expect(failureMessage(failure)).toEqual(message)
})
