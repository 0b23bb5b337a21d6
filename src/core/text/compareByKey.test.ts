import { expect, test } from 'vitest'
import { compareByKey } from './compareByKey'

test('sorts texts as the language does and numbers by size', () => {
  const names = ['zoe', 'Élan', 'adam', 'Eve'].map((name) => ({ name }))
  expect(names.toSorted(compareByKey('name')).map(({ name }) => name)).toEqual([
    'adam',
    'Élan',
    'Eve',
    'zoe',
  ])
  const sizes = [10, 9, 100].map((size) => ({ size }))
  expect(sizes.toSorted(compareByKey('size')).map(({ size }) => size)).toEqual([9, 10, 100])
})
