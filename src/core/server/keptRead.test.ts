import { expect, test, vi } from 'vitest'
import { keptRead } from './keptRead'

test('calls share one read, until it is forgotten', async () => {
  const load = vi.fn(async (id: number) => ({ id }))
  const { read, forget } = keptRead(load)
  const [first, second, other] = await Promise.all([read(1), read(1), read(2)])
  expect(second).toBe(first)
  expect(other).toEqual({ id: 2 })
  forget()
  await read(1)
  expect(load).toHaveBeenCalledTimes(3)
})

test('a read that was under way when all was forgotten leaves nothing behind', async () => {
  const answers: ((answer: string) => void)[] = []
  const { read, forget } = keptRead(() => new Promise<string>((resolve) => answers.push(resolve)))
  const before = read()
  forget()
  const after = read()
  answers[1]?.('new session')
  answers[0]?.('old session')
  expect([await before, await after]).toEqual(['old session', 'new session'])
  expect(await read()).toBe('new session')
})
