/*
 * Checks which colours from the server reach a style, and that tags are picked without duplicates.
 */
import { expect, test } from 'vitest'
import { filterTagsByIds } from './filterTagsByIds'
import { tagStyle } from './tagStyle'

const gradient = 'linear-gradient(90deg, rgb(1, 2, 3), #fff 50%)'

// `#FFCC00` has a brightness of (299 × 255 + 587 × 204) / 1000, about 196, so its text is black
// from 128 on; `#003366` comes to about 42 and gets white.
test.for([
  [{ color: '#FFCC00' }, '#FFCC00', 'black'],
  [{ color: '#003366' }, '#003366', 'white'],
  [{ color: '#ffcc00', textcolor: '#112233' }, '#ffcc00', '#112233'],
  [{ color: '#FFF' }, '', ''],
  [{ color: gradient }, gradient, ''],
  [{ color: `red; background: url(https://spy.example); ${gradient}` }, '', ''],
  [{ color: 'linear-gradient(red, blue), url(https://spy.example)' }, '', ''],
  [{ color: 'linear-gradient(URL(https://spy.example), blue)' }, '', ''],
  [{}, '', ''],
] as const)('%o', ([tag, background, color]) => {
  expect(tagStyle(tag)).toEqual({
    backgroundColor: background,
    backgroundImage: background,
    color,
  })
})

test('tags come once each, in the order of all tags', () => {
  const all = [{ tagid: 'a' }, { tagid: 'b' }, { tagid: 'c' }]
  // The order is that of `all`, and the unknown id is skipped.
  expect(filterTagsByIds(all, ['c', ['a', 'c'], 'gone'])).toEqual([all[0], all[2]])
  expect(filterTagsByIds(null, ['a'])).toEqual([])
})
