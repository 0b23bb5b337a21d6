import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

/** Where the build lists the libraries that it carries, with their licences. */
export const LICENCES = 'licences.txt'

/** Vite lists only what is imported as a module: not the icons' outlines, nor the base styles. */
const packages = ['@mdi/svg', 'tailwindcss']

export function furtherLicences(): Plugin {
  return {
    name: 'further-licences',
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const list = bundle[LICENCES]
        if (list?.type !== 'asset') throw new Error('The build has no list of licences')
        list.source = [list.source, ...packages.map(entryOf)].join('\n')
      },
    },
  }
}

function entryOf(name: string) {
  const read = (file: string) =>
    readFileSync(join(import.meta.dirname, '../node_modules', name, file), 'utf8')
  const { version, license } = JSON.parse(read('package.json'))
  return `## ${name} - ${version} (${license})\n\n${read('LICENSE').trim()}\n`
}
