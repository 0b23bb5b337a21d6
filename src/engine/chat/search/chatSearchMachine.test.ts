/*
 * Drives the search machine with fake timers and a loader whose promises the test settles itself,
 * so that the debounce, late answers and failures happen in a chosen order. Each request is
 * recorded in `asked`, and `now` reads the machine's state together with its data.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createActor } from 'xstate'
import { chatSearchMachine } from './chatSearchMachine'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/** Starts a search whose requests the test resolves by hand. */
function start() {
  const asked: {
    input: string
    former?: string
    answer: (found: string) => void
    fail: () => void
  }[] = []
  const actor = createActor(
    chatSearchMachine<string>(
      (input, former) =>
        new Promise((answer, reject) => {
          // The promise stays pending until the test calls `answer` or `fail`.
          asked.push({ input, former, answer, fail: () => reject(new Error('gone')) })
        }),
    ),
  ).start()
  return {
    asked,
    send: actor.send,
    type: (input: string) => actor.send({ type: 'SEARCH', input }),
    now: () => [actor.getSnapshot().value, actor.getSnapshot().context.data],
  }
}

test('a burst of letters leads to one search, and a late answer belongs to nobody', async () => {
  const { asked, type, now } = start()
  for (const text of ['a', 'an', 'ana']) {
    type(text)
    await vi.advanceTimersByTimeAsync(200)
  }
  expect(asked).toEqual([])
  // The last letter came at 400 ms and restarted the delay, so the search begins at 850 ms.
  await vi.advanceTimersByTimeAsync(250)
  expect(asked.map(({ input }) => input)).toEqual(['ana'])

  type('ben')
  // Typing has already left the loading state, which stops listening to this request.
  asked[0]?.answer('Ana')
  await vi.advanceTimersByTimeAsync(450)
  expect(now()).toEqual(['loading', undefined])
  asked[1]?.answer('Ben')
  await vi.advanceTimersByTimeAsync(0)
  expect(now()).toEqual(['idle', 'Ben'])

  // Blank input goes straight to idle and clears the data without a request.
  type(' ')
  await vi.advanceTimersByTimeAsync(1000)
  expect(now()).toEqual(['idle', undefined])
  expect(asked).toHaveLength(2)
})

test('what was found stays when the rest fails, and the rest can be tried again', async () => {
  const { asked, send, type, now } = start()
  type('a')
  await vi.advanceTimersByTimeAsync(450)
  asked[0]?.fail()
  // Advancing by zero lets the settled promise reach the machine.
  await vi.advanceTimersByTimeAsync(0)
  expect(now()).toEqual(['failure', undefined])

  send({ type: 'RETRY' })
  asked[1]?.answer('first page')
  await vi.advanceTimersByTimeAsync(0)
  send({ type: 'MORE' })
  asked[2]?.fail()
  await vi.advanceTimersByTimeAsync(0)
  expect(now()).toEqual(['failure', 'first page'])

  // The failed request was for a next page and `isMore` is still set, so the retry passes the
  // first page along again. It skips the debounce, so the request is there at once.
  send({ type: 'RETRY' })
  expect(asked[3]).toMatchObject({ input: 'a', former: 'first page' })
})
