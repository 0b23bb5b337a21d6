import { beforeEach, expect, test } from 'vitest'
import '@/core/testing'
import { useIntlStore } from './intlStore'

let intl: ReturnType<typeof useIntlStore>

beforeEach(() => {
  intl = useIntlStore()
})

test.each<[text: string, values: Record<string, unknown>, shown: string]>([
  ["The room's ready", {}, "The room's ready"],
  ["It''s {name}''s desk", { name: 'Mira' }, "It's Mira's desk"],
  ['<b>{count}</b> @ {place}', { count: 3, place: '' }, '<b>3</b> @ '],
  ['{count, plural, one {# desk} other {# desks}} free', { count: 2 }, '2 desks free'],
  ["Write '{name}'", {}, 'Write {name}'],
  ['{broken, plural, one {', {}, '{broken, plural, one {'],
])('shows %s', (text, values, shown) => {
  intl.addTranslations({ a: { 'b.c': text } })
  expect(intl.t('a.b.c', values)).toBe(shown)
})

test('names a key that no language has, and falls back to another language', () => {
  intl.addTranslations({ 'a.b': 'Hallo' }, 'de')
  expect(intl.t('a.b')).toBe('Hallo')
  expect(intl.t('a.nothing')).toContain('a.nothing')
})
