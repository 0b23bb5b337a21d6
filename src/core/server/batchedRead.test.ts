import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { batchedRead } from './batchedRead'

const load = vi.fn(async (ids: (number | string)[]) => ids.map((id) => ({ id })))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  load.mockClear()
})

test('a read waits until no other has come for 20 ms', async () => {
  const { read } = batchedRead(load, ({ id }) => id)
  const first = read(1)
  await vi.advanceTimersByTimeAsync(15)
  const second = read(2)
  await vi.advanceTimersByTimeAsync(19)
  expect(load).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(load).toHaveBeenCalledExactlyOnceWith([1, 2])
  expect([await first, await second]).toEqual([{ id: 1 }, { id: 2 }])
})

test('a failure reaches everyone in the batch, and the next read tries again', async () => {
  load.mockRejectedValueOnce(new Error('no network'))
  const { read } = batchedRead(load, ({ id }) => id)
  const failed = Promise.allSettled([read(1), read(2)])
  await vi.runAllTimersAsync()
  expect((await failed).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  const again = read(1)
  await vi.runAllTimersAsync()
  expect(await again).toEqual({ id: 1 })
})
