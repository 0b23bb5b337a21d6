import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ChatChart, ChatContext } from '@/core/records/chat'
import { contextBefore, startingContext } from './contextEntries'
import { runDefinition } from './definitionRunner'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

function question(contextProperty: string, target: string, more: object = {}) {
  return {
    meta: { contextProperty, dataType: 'text' },
    on: {
      NEXT: { target, actions: 'setContext' },
      SKIP: { target, cond: 'hasContextSet' },
      FORCE_SKIP: target,
    },
    ...more,
  }
}

function run(states: ChatChart['states'], stored: Partial<ChatContext> = {}) {
  const chart: ChatChart = {
    initial: Object.keys(states)[0],
    states,
    predictableActionArguments: true,
  }
  const now = { step: '', context: startingContext(chart, stored) }
  const onSync = vi.fn<(context: ChatContext) => void>()
  const onError = vi.fn<(error: unknown) => void>()
  const checkFeedback = vi.fn(async () => ({ feedback_required: true }))
  const runner = runDefinition(chart, now.context, {
    onChange: (step, context) => Object.assign(now, { step, context }),
    onSync,
    onError,
    onEnd: () => {},
    onFastForwardEnd: () => {},
    checkFeedback,
    isSuggesting: () => false,
  })
  const answer = (value: unknown) =>
    runner.send({ type: 'NEXT', value, meta: states[now.step]?.meta })
  const rewind = (step: string) => runner.resume(step, contextBefore(chart, now.context, step))
  return { now, runner, answer, rewind, onSync, onError, checkFeedback }
}

test('answers are kept where their step says, and written with it', () => {
  const { now, answer, onSync } = run({
    day: question('day', 'place'),
    place: { ...question('place', 'end'), entry: 'syncContext' },
    end: {},
  })
  answer('Monday')
  expect(now.step).toBe('place')
  expect(onSync.mock.lastCall?.[0].chat_answers).toEqual({
    day: { dataType: 'text', value: 'Monday' },
    place: { dataType: 'text', value: null },
  })
})

test('a text goes on after a second, unless somebody was quicker', () => {
  const text = { entry: 'sendNext', on: { NEXT: 'day', FORCE_SKIP: 'day' } }
  const { now, runner } = run({ text, day: question('day', 'end'), end: {} })
  vi.advanceTimersByTime(900)
  expect(now.step).toBe('text')
  runner.send({ type: 'FORCE_SKIP' })
  vi.advanceTimersByTime(5000)
  expect(now.step).toBe('day')
})

test('a transition can ask for that second, too: once, and again after going back', () => {
  const { now, answer, rewind } = run({
    day: { on: { NEXT: { target: 'text', actions: 'sendNext' } } },
    text: { meta: { contextProperty: 'read' }, on: question('read', 'place').on },
    place: question('place', 'end'),
    end: {},
  })
  answer('Monday')
  vi.advanceTimersByTime(900)
  expect(now.step).toBe('text')
  vi.advanceTimersByTime(5000)
  expect(now.step).toBe('place')
  expect(now.context.chat_answers.read?.value).toBeUndefined()

  rewind('text')
  vi.advanceTimersByTime(5000)
  expect(now.step).toBe('place')
})

test('an answer that is kept on going back leads on only when it is given again', () => {
  const { now, answer, rewind, runner } = run({
    words: {
      meta: { contextProperty: 'words', preserveOnRewind: true },
      always: { target: 'end', cond: 'hasContextSet' },
      on: { NEXT: { actions: 'setContext' }, FAIL: { actions: 'setError' } },
    } as object,
    end: {},
  })
  answer('No milk')
  expect(now.step).toBe('end')
  rewind('words')
  runner.send({ type: 'FAIL' })
  expect(now).toMatchObject({
    step: 'words',
    context: { chat_answers: { words: { value: 'No milk' } } },
  })
  answer('No tea')
  expect(now.step).toBe('end')
})

test('whoever goes back finds delays and services at work, and isn’t led on again', async () => {
  const { now, answer, rewind, checkFeedback } = run({
    day: question('day', 'pause', { entry: ['sendSkip'] }),
    pause: { after: { 500: 'check' } } as object,
    check: {
      invoke: { src: 'checkFeedback', onDone: { target: 'end', actions: 'setFeedbackRequired' } },
    } as object,
    end: {},
  })
  answer('Monday')
  await vi.advanceTimersByTimeAsync(600)
  expect(now).toMatchObject({ step: 'end', context: { feedback_required: true } })

  rewind('check')
  await vi.advanceTimersByTimeAsync(0)
  expect(checkFeedback).toHaveBeenCalledTimes(2)
  rewind('pause')
  expect(now.step).toBe('pause')
  await vi.advanceTimersByTimeAsync(600)
  expect(now.step).toBe('end')
  rewind('day')
  expect(now).toMatchObject({ step: 'day', context: { chat_answers: { day: { value: null } } } })
})

test('a chat that is opened again passes what is answered, also through nested and silent states', () => {
  const { now } = run(
    {
      start: { always: 'day' } as object,
      day: question('day', 'inner', { entry: 'sendSkip' }),
      inner: { initial: 'first', states: { first: question('extra', 'first') } } as object,
    },
    { chat_answers: { day: { value: 'Monday' } } },
  )
  expect(now.step).toBe('inner')
  expect(now.context.chat_answers.extra).toEqual({ dataType: 'text', value: null })
})

test('a guard that isn’t there stops the answer, not the chat', () => {
  const { now, answer, runner, onError } = run({
    day: { ...question('day', 'end'), on: { NEXT: { target: 'end', cond: 'nowhere' }, X: 'end' } },
    end: {},
  })
  vi.spyOn(console, 'warn').mockReturnValue()
  answer('Monday')
  expect(onError).toHaveBeenCalledOnce()
  expect(now.step).toBe('day')
  runner.send({ type: 'X' })
  expect(now.step).toBe('end')
})

test('a chart that leads nowhere can’t be run', () => {
  expect(() => run({ day: question('day', 'nowhere') })).toThrow('nowhere')
})
