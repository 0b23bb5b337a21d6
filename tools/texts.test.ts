import { expect, test } from 'vitest'

const packs = import.meta.glob<Record<string, string>>('../demo/texts/en/*.json', {
  import: 'default',
  eager: true,
})
const sources = import.meta.glob<string>(
  ['../src/**/*.{ts,vue}', '!../src/**/*.test.ts', '!../src/**/*.gallery.vue'],
  { query: '?raw', import: 'default', eager: true },
)

test('the demo organisation has an English text for every key that the client names', () => {
  const namespace = (file: string) => file.replace(/.*\/|\.json/g, '')
  const namespaces = Object.keys(packs).map(namespace)
  const texts = new Set(
    Object.entries(packs).flatMap(([file, pack]) =>
      Object.keys(pack).map((key) => `${namespace(file)}.${key}`),
    ),
  )
  const key = new RegExp(`['"]((?:${namespaces.join('|')})(?!\\.aspx)(?:\\.[\\w-]+)+)['"]`, 'g')
  const used = Object.values(sources).flatMap((code) =>
    [...code.matchAll(key)].map((match) => match[1]),
  )
  const beginsKeys = (name: string) => [...texts].some((text) => text.startsWith(`${name}.`))
  expect(used.length).toBeGreaterThan(0)
  const missing = new Set(used.filter((name = '') => !texts.has(name) && !beginsKeys(name)))
  expect([...missing]).toEqual([])
})
