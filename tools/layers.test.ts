import { posix } from 'node:path'
import { expect, test } from 'vitest'

const sources = import.meta.glob<string>('../src/*/**/*.{ts,vue}', {
  query: '?raw',
  import: 'default',
  eager: true,
})

/** The folders from the top down; each may use those of its own row and of the rows below it. */
const rows = [
  ['app'],
  ['engine'],
  ['(features)'],
  ['scripts', 'calendar-cards', 'maps', 'forms'],
  ['reservations', 'people', 'places', 'profile', 'organisation'],
  ['ui'],
  ['session'],
  ['core'],
]

/** Whatever is not named above is a feature. */
function rowOf(folder: string) {
  const row = rows.findIndex((folders) => folders.includes(folder))
  return row < 0 ? 2 : row
}

/** Tests also reach outside `src`, for the demo server. */
function folderOf(path: string) {
  return path.startsWith('../src/') ? (path.split('/')[2] ?? '') : 'core'
}

function importsOf(file: string, code: string) {
  const found = code.matchAll(/\b(?:from\s*|import\s*\(?\s*)'((?:@|\.\.?)\/[^']+)'/g)
  return Array.from(found, ([, path = '']) =>
    folderOf(
      path.startsWith('@/') ? path.replace('@', '../src') : posix.join(posix.dirname(file), path),
    ),
  )
}

test('imports go downwards', () => {
  const files = Object.entries(sources)
  expect(files.length).toBeGreaterThan(400)

  const climbing = files.flatMap(([file, code]) => {
    const own = folderOf(file)
    return importsOf(file, code)
      .filter((folder) => rowOf(folder) < rowOf(own))
      .map((folder) => `${file} → ${folder}`)
  })
  expect(climbing).toEqual([])
})
