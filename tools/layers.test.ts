import { posix } from 'node:path'
import { expect, test } from 'vitest'

const sources = import.meta.glob<string>('../src/*/**/*.{ts,vue}', {
  query: '?raw',
  import: 'default',
  eager: true,
})

/** The rooms from the top down; each may use those of its own row and of the rows below it. */
const rows = [
  ['app'],
  ['(features)'],
  ['engine'],
  ['scripts', 'calendar-cards', 'maps', 'forms'],
  ['reservations', 'people', 'places', 'profile'],
  ['ui'],
  ['session'],
  ['core'],
]

/** Whatever is not named above is a feature. */
function rowOf(room: string) {
  const row = rows.findIndex((rooms) => rooms.includes(room))
  return row < 0 ? 1 : row
}

/** Tests also reach outside `src`, for the demo server. */
function roomOf(path: string) {
  return path.startsWith('../src/') ? (path.split('/')[2] ?? '') : 'core'
}

function importsOf(file: string, code: string) {
  const found = code.matchAll(/(\bfrom\s*|\bimport\s*\(?\s*)'((?:@|\.\.?)\/[^']+)'/g)
  return Array.from(found, ([, how = '', path = '']) => ({
    isLater: how.includes('('),
    room: roomOf(
      path.startsWith('@/') ? path.replace('@', '../src') : posix.join(posix.dirname(file), path),
    ),
  }))
}

test('imports go downwards', () => {
  const files = Object.entries(sources)
  expect(files.length).toBeGreaterThan(400)

  const climbing = files.flatMap(([file, code]) => {
    const own = roomOf(file)
    return (
      importsOf(file, code)
        .filter(({ room }) => rowOf(room) < rowOf(own))
        // The engine opens features when they are wanted, without carrying them along.
        .filter(({ isLater }) => !(own === 'engine' && isLater))
        .map(({ room }) => `${file} → ${room}`)
    )
  })
  expect(climbing).toEqual([])
})
