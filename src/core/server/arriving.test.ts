import { expect, test, vi } from 'vitest'
import { arriving } from './arriving'

test('members wait for their bundle, which is fetched again after a failure', async () => {
  const load = vi
    .fn(async () => ({ double: async (value: number) => value * 2 }))
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const { double } = arriving(load, ['double'])
  await expect(double(2)).rejects.toThrow('Failed to fetch')
  expect(await Promise.all([double(2), double(3)])).toEqual([4, 6])
  expect(load).toHaveBeenCalledTimes(2)
})
