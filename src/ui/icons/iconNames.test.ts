/*
 * Compares the icon lists with the names that the templates' source text and the server's code
 * tables use.
 */
import { expect, test } from 'vitest'
import { AMENITY_ICONS, SERVICE_TYPE_ICONS, TAG_ICONS } from '@/core/serverIcons'
import { everydayIcons, firstIcons, furtherIcons } from './iconNames'

const names = [...firstIcons, ...everydayIcons, ...furtherIcons]

test('no icon is listed twice', () => {
  expect(names).toHaveLength(new Set(names).size)
})

test('every icon that a template or a code table names is there', () => {
  const templates = import.meta.glob<string>('/src/**/*.vue', {
    query: '?raw',
    import: 'default',
    eager: true,
  })
  // Finds fixed names only, such as `icon="check"` or `left-icon="check"`. A bound `:icon` is
  // skipped, since a space must come before the attribute name.
  const asked = Object.entries(templates).flatMap(([path, text]) =>
    [...text.matchAll(/\s(?:\w+-)?icon(?:-name)?="([\w-]+)"/g)].map(([, name]) => ({ path, name })),
  )
  const tables = [AMENITY_ICONS, SERVICE_TYPE_ICONS, TAG_ICONS].flatMap((table) =>
    Object.values(table).map((name) => ({ path: 'core/iconNames.ts', name })),
  )
  // If the glob or the pattern found nothing, the next check would prove nothing about templates.
  expect(asked.length).toBeGreaterThan(0)
  expect([...asked, ...tables].filter(({ name }) => !names.includes(name))).toEqual([])
})
