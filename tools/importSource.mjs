import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** Imports a TypeScript module of this repository into a Node script. */
export async function importSource(file) {
  // `runnerImport` would set this to "development", and a later build would then be the large, slow
  // development build.
  process.env.NODE_ENV = 'production'
  const resolve = { alias: { '@': `${root}src` } }
  return (await runnerImport(`${root}${file}`, { root, resolve })).module
}
