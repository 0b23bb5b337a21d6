import { expect, test } from 'vitest'
import { firstAnswer } from './firstAnswer'

function after<T>(milliseconds: number, settle: () => T) {
  return new Promise((resolve) => setTimeout(resolve, milliseconds)).then(settle)
}

function fail(message: string): never {
  throw new Error(message)
}

test('the first success wins, whatever failed before or comes later', async () => {
  const answers: Record<string, () => Promise<string>> = {
    down: () => Promise.reject(new Error('no network')),
    near: () => after(5, () => 'here'),
    far: () => after(20, () => 'there'),
  }
  const answer = await firstAnswer(
    Object.keys(answers),
    (server) => answers[server]?.() ?? fail(server),
  )
  expect(answer).toEqual({ data: 'here', url: 'near' })
})

test('when all fail, the last failure tells', async () => {
  const waits: Record<string, number> = { slow: 20, quick: 5 }
  const race = firstAnswer(Object.keys(waits), (server) =>
    after(waits[server] ?? 0, () => fail(server)),
  )
  await expect(race).rejects.toThrow('slow')
})
