import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** Imports a TypeScript module of this repository into a command. */
export async function importSource(file) {
  // Importing would set this to "development", and a client built after that would be the large and
  // slow one that is meant for finding faults.
  process.env.NODE_ENV = 'production'
  const resolve = { alias: { '@': `${root}src` } }
  return (await runnerImport(`${root}${file}`, { root, resolve })).module
}
