import { expect, test } from 'vitest'
import type { ChatChart, ChatContext } from '@/core/records/chat'
import { contextBefore, startingContext } from './contextEntries'
import { prepareChart } from './readChart'

const chart: ChatChart = {
  states: {
    day: { meta: { contextProperty: 'day', eject: true, preserveOnRewind: true } },
    code: { meta: { contextProperty: 'found', errorProperty: 'codeError' } },
    mark: { meta: { contextProperty: 'mark', contextBucket: 'chat_feedback' } },
  },
}
const stored = {
  chat_answers: { day: { value: 'Monday' }, found: { value: 7 }, codeError: { value: {} } },
  chat_feedback: { mark: { value: 4 } },
}

test.each([
  [0, 'Monday'],
  [1, null],
])('with status %i the answer to be dropped is %j', (status, day) => {
  expect(startingContext(chart, { ...stored, status }).chat_answers.day?.value).toBe(day)
})

test.each([
  ['day', { day: 'Monday', found: null, codeError: null, mark: null }],
  ['code', { day: 'Monday', found: null, codeError: null, mark: null }],
  ['mark', { day: 'Monday', found: 7, codeError: {}, mark: null }],
])('going back to “%s” leaves %j', (step, expected) => {
  const context = contextBefore(chart, startingContext(chart, stored) as ChatContext, step)
  const entries = Object.entries({ ...context.chat_answers, ...context.chat_feedback })
  expect(Object.fromEntries(entries.map(([name, { value }]) => [name, value]))).toEqual(expected)
})

test('answers are saved on entering what follows, not on leaving', () => {
  const on = { NEXT: { target: 'b' }, SKIP: 'c', BACK: [{ target: 'c' }] }
  const { states, predictableActionArguments } = prepareChart({
    states: {
      a: { exit: ['x', 'syncContext', 'y'], on },
      b: { entry: 'z', exit: 'syncContext' },
      c: { entry: ['syncContext'], exit: 'x' },
    },
  })
  expect(predictableActionArguments).toBe(true)
  expect(states).toEqual({
    a: { exit: ['x', 'y'], on },
    b: { entry: ['syncContext', 'z'] },
    c: { entry: 'syncContext', exit: 'x' },
  })
})
