import { expect, test, vi } from 'vitest'
import { createActor, fromPromise } from 'xstate'
import type {
  LocationAvailability,
  LocationSearchRequest,
} from '@/core/records/places/locationSearch'
import { searchMachine, type Verdicts } from './searchMachine'
import type { SearchResults } from './searchReply'

/** Starts a search whose requests the test settles by hand, in any order. */
function startSearch() {
  const asked: { step: string; answer: (value: unknown) => void; fail: () => void }[] = []
  const ask = <Answer>(step: string) =>
    new Promise<Answer>((resolve, reject) => {
      asked.push({ step, answer: resolve as (value: unknown) => void, fail: () => reject(step) })
    })
  const search = createActor(
    searchMachine.provide({
      actors: {
        load: fromPromise(({ input }) => ask<SearchResults>(input ? 'more' : 'search')),
        readHolds: fromPromise(() => ask<readonly LocationAvailability[]>('holds')),
        judge: fromPromise(() => ask<Verdicts>('rules')),
      },
    }),
  ).start()
  /** Waits until the latest request is for this step, and returns it. */
  function next(step: string) {
    return vi.waitFor(() => {
      const last = asked.at(-1)
      if (last?.step !== step) throw new Error(`Waiting for ${step}, not ${last?.step}`)
      asked.pop()
      return last
    })
  }
  const context = () => search.getSnapshot().context
  const rests = () => vi.waitFor(() => expect(search.getSnapshot().value).toBe('resting'))
  return { search, next, context, rests }
}

function found(ids: number[], total = ids.length): SearchResults {
  const request = { searchid: 'a' } as LocationSearchRequest
  const rows = ids.map((locationid) => ({ locationid }))
  return { request, rows, total, calculatedfilters: [], summary: '' }
}

test('the newest wish wins, whatever was under way', async () => {
  const { search, next, context, rests } = startSearch()
  const tuesday = await next('search')
  search.send({ type: 'SEARCH' })
  const wednesday = await next('search')
  wednesday.answer(found([2]))
  const holds = await next('holds')
  tuesday.answer(found([1]))
  search.send({ type: 'SEARCH' })
  const thursday = await next('search')
  holds.answer([{ locationid: 3 }])
  expect(context().shown).toBe(0)

  thursday.answer(found([3]))
  ;(await next('holds')).answer([])
  ;(await next('rules')).answer(new Map())
  await rests()
  expect(context()).toMatchObject({ results: found([3]), holds: [], shown: 1 })
})

test('a failed check is repeated alone, or gone without: then nobody knows what is free', async () => {
  const { search, next, context, rests } = startSearch()
  ;(await next('search')).answer(found([1, 2], 9))
  ;(await next('holds')).fail()
  await vi.waitFor(() => expect(search.getSnapshot().value).toBe('failed'))
  search.send({ type: 'RETRY' })
  ;(await next('holds')).fail()
  await vi.waitFor(() => expect(search.getSnapshot().value).toBe('failed'))
  search.send({ type: 'CANCEL' })
  await rests()
  expect(context()).toMatchObject({ shown: 2, holds: undefined })

  search.send({ type: 'MORE' })
  search.send({ type: 'MORE' })
  ;(await next('more')).fail()
  await vi.waitFor(() => expect(search.getSnapshot().value).toBe('failed'))
  search.send({ type: 'CANCEL' })
  await rests()
  expect(context().results?.rows).toHaveLength(2)
})

test('when the rules refuse all that was found, the next page comes by itself', async () => {
  const { next, context, rests } = startSearch()
  ;(await next('search')).answer(found([1, 2], 3))
  ;(await next('holds')).answer([{ locationid: 1 }])
  const verdicts = new Map([
    [1, true],
    [2, false],
  ])
  ;(await next('rules')).answer(verdicts)
  ;(await next('more')).answer(found([1, 2, 3]))
  ;(await next('holds')).answer([{ locationid: 1 }])
  ;(await next('rules')).answer(new Map([...verdicts, [3, true]]))
  await rests()
  expect(context().shown).toBe(3)
})
