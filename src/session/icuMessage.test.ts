import { IntlMessageFormat } from 'intl-messageformat'
import { expect, test } from 'vitest'
import { fillIcuMessage } from './icuMessage'

const texts = Object.entries(
  import.meta.glob<Record<string, string>>('../../demo/texts/*/*.json', {
    import: 'default',
    eager: true,
  }),
).flatMap(([file, pack]) =>
  Object.values(pack).map((text): [string, string] => [String(file.split('/').at(-2)), text]),
)
const moment = new Date(2026, 2, 9, 14, 5)

test.each<[locale: string, text: string, values?: Record<string, unknown>]>([
  ['en', "{name}''s room isn't '{free}', '{a ''b'' c"],
  ['en', "{count, plural, one {'#' #} other {it''s # '{'}} #"],
  [
    'en',
    '{count, plural, offset:1 =0 {nobody} =1 {{name}} one {{name} and # more} other {{name}, #}}',
  ],
  ['en', '{count, selectordinal, one {#st} two {#nd} few {#rd} other {#th}} floor'],
  ['ar', '{count, plural, zero {0} one {1} two {2} few {few #} many {many #} other {other}}'],
  ['de', '{count, plural, other {{name, select, Mira {# für sie} other {# für {name}}}}}'],
  ['de', '{count, number} {part, number, percent} {part, number, integer}'],
  ['de', '{moment, date, long}, {moment, time, short}'],
  ['en', '{name, select, other {x}}', { name: 'constructor' }],
  ['en', '<b>{ name }</b> @ 5|6'],
  ...texts.filter(([, text]) => /\{\w+, /.test(text)),
])('fills in %s: %s', (locale, text, given) => {
  const names = [...text.matchAll(/\{\s*(\w+)/g)].map(([, name]) => [name, 'true'])
  const reference = new IntlMessageFormat(text, locale, undefined, { ignoreTag: true })
  for (const count of [0, 1, 2, 3, 11, 1234.5]) {
    const counts = Object.fromEntries(
      [...text.matchAll(/(\w+), ?(?:plural|selectordinal)/g)].map(([, name]) => [name, count]),
    )
    const values = {
      ...Object.fromEntries(names),
      ...counts,
      count,
      name: 'Mira',
      part: 0.254,
      moment,
      ...given,
    }
    expect(fillIcuMessage(text, locale, values)).toBe(reference.format(values))
  }
})

test.each([
  '{',
  'a } b',
  '{count, plural, one {',
  '{count, plural, one # other {}}',
  '{count, plural, other {x}',
])('refuses %s', (text) => {
  expect(() => fillIcuMessage(text, 'en', { count: 1 })).toThrow()
})

test('shows the name of a value that is missing', () => {
  expect(fillIcuMessage('To {place}', 'en', {})).toBe('To {place}')
})
