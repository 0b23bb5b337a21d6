import { IntlMessageFormat } from 'intl-messageformat'
import { expect, test } from 'vitest'
import { readTexts, signInLanguages } from './textsPlugin'

const packs = import.meta.glob<Record<string, string>>('../demo/texts/en/*.json', {
  import: 'default',
  eager: true,
})
const sources = import.meta.glob<string>(
  ['../src/**/*.{ts,vue}', '!../src/**/*.test.ts', '!../src/**/*.gallery.vue'],
  { query: '?raw', import: 'default', eager: true },
)

const namespace = (file: string) => file.replace(/.*\/|\.json/g, '')
const serverKeys = Object.entries(packs).flatMap(([file, pack]) =>
  Object.keys(pack).map((key) => `${namespace(file)}.${key}`),
)
const ownTexts = readTexts()

test('there is a text for every key that the client names', () => {
  const texts = new Set([...serverKeys, ...Object.keys(ownTexts)])
  const namespaces = new Set([...texts].map((key) => key.split('.')[0]))
  const key = new RegExp(
    `['"]((?:${[...namespaces].join('|')})(?!\\.aspx)(?:\\.[\\w-]+)+)['"]`,
    'g',
  )
  const used = Object.values(sources).flatMap((code) =>
    [...code.matchAll(key)].map((match) => match[1]),
  )
  const beginsKeys = (name: string) => [...texts].some((text) => text.startsWith(`${name}.`))
  expect(used.length).toBeGreaterThan(0)
  const missing = new Set(used.filter((name = '') => !texts.has(name) && !beginsKeys(name)))
  expect([...missing], 'Add these to src/session/texts/: docs/architecture.md, “Texts”').toEqual([])
})

test('the client’s own texts say the same in every language before the sign-in', () => {
  const parameters = (text: string) => {
    const parsed = JSON.stringify(
      new IntlMessageFormat(text, 'en', {}, { ignoreTag: true }).getAst(),
    )
    // Everything between plain text (0) and the "#" of a plural (7) is a parameter.
    return [...new Set(parsed.match(/"type":[1-6],"value":"\w+"/g))].sort().join()
  }
  const faults = Object.entries(ownTexts).flatMap(([key, { en = '', ...others }]) => [
    // Regional variants such as fr-ca may fall back to their base language.
    ...signInLanguages
      .filter((language) => language !== 'en' && !language.includes('-') && !others[language])
      .map((language) => `${key} has no ${language}`),
    ...Object.entries(others)
      .filter(([, text = '']) => parameters(text) !== parameters(en))
      .map(([language]) => `${key} has other parameters in ${language}`),
  ])
  expect(faults).toEqual([])
})

test('only the sign-in’s texts also come from the server', () => {
  const signIn = readTexts(['sign-in.json'])
  expect(serverKeys.filter((key) => key in ownTexts && !(key in signIn))).toEqual([])
})
