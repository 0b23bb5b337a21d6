import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createActor, fromPromise } from 'xstate'
import { contactSearchMachine, type FoundContacts } from './contactSearchMachine'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function startSearch() {
  const asked: string[] = []
  const answers: ((found: FoundContacts | Error) => void)[] = []
  const search = createActor(
    contactSearchMachine.provide({
      actors: {
        search: fromPromise(({ input }) => {
          asked.push(input)
          return new Promise((resolve, reject) =>
            answers.push((found) => (found instanceof Error ? reject(found) : resolve(found))),
          )
        }),
      },
    }),
  ).start()
  return {
    search,
    asked,
    type: (value: string) => search.send({ type: 'SEARCH_VALUE_CHANGE', value }),
    async answer(index: number, name: string | Error) {
      answers[index]?.(
        name instanceof Error ? name : { groups: [], people: [{ id: index + 1, name }] },
      )
      await vi.advanceTimersByTimeAsync(0)
    },
    found: () => search.getSnapshot().context.found?.people.map(({ name }) => name),
  }
}

test('half a second after the first letter, the text of that moment is searched', async () => {
  const { search, asked, type } = startSearch()
  type('k')
  expect(search.getSnapshot().matches('open')).toBe(true)
  await vi.advanceTimersByTimeAsync(300)
  type('ke ')
  await vi.advanceTimersByTimeAsync(199)
  expect(asked).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(asked).toEqual(['ke'])
})

test('only the answer to the newest text counts, and a failure keeps the former one', async () => {
  const { search, asked, type, answer, found } = startSearch()
  type('an')
  await vi.advanceTimersByTimeAsync(500)
  type('bo')
  await answer(0, 'Ann')
  expect(found()).toBeUndefined()
  await vi.advanceTimersByTimeAsync(500)
  await answer(1, 'Bo')
  expect(found()).toEqual(['Bo'])

  type('bob')
  await vi.advanceTimersByTimeAsync(500)
  await answer(2, new Error('No'))
  expect(search.getSnapshot().matches({ open: 'failed' })).toBe(true)
  expect(found()).toEqual(['Bo'])
  search.send({ type: 'RETRY' })
  expect(asked).toEqual(['an', 'bo', 'bob', 'bob'])

  type('  ')
  await vi.advanceTimersByTimeAsync(500)
  await answer(3, 'Late')
  expect([found(), asked.length]).toEqual([undefined, 4])
})
