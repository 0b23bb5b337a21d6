/*
 * Checks that split values ascend while binary digits run from the highest down.
 */
import { expect, test } from 'vitest'
import { splitBitmask, toBinaryFlags } from './bitmask'

test('takes masks apart, also those of more than 32 bits', () => {
  expect(splitBitmask(21, 8)).toEqual([1, 4, 16])
  expect(splitBitmask(2 ** 40 + 1, 41)).toEqual([1, 2 ** 40])
  expect(toBinaryFlags(5, 4)).toEqual([false, true, false, true])
  // The width only pads: 5 needs three digits and keeps them.
  expect(toBinaryFlags(5, 2)).toEqual([true, false, true])
})
