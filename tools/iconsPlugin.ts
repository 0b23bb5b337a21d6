import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Plugin } from 'vite'
import { everydayIcons, furtherIcons } from '../src/ui/icons/iconNames.ts'

const everyday = 'virtual:icons'
const registry = 'virtual:icon-loaders'
const prefix = `${registry}/`

/**
 * Makes the module `virtual:icons`, which holds the outlines of the everyday icons, the module
 * `virtual:icon-loaders` with a loader for each further one, and a small module for each of those.
 */
export function icons(): Plugin {
  return {
    name: 'icons',
    resolveId(id) {
      return id === everyday || id === registry || id.startsWith(prefix) ? `\0${id}` : undefined
    },
    load(id) {
      if (id === `\0${everyday}`) return everydayModule()
      if (id === `\0${registry}`) return registryModule()
      if (!id.startsWith(`\0${prefix}`)) return undefined
      return `export const d = ${outline(id.slice(prefix.length + 1))}`
    },
  }
}

function everydayModule() {
  const outlines = everydayIcons.map((name) => `'${name}': ${outline(name)}`)
  return `export const outlines = {${outlines.join()}}`
}

function registryModule() {
  const loaders = furtherIcons.map((name) => `'${name}': () => import('${prefix}${name}')`)
  return `export const loaders = {${loaders.join()}}`
}

function outline(name: string) {
  const file = createRequire(import.meta.url).resolve(`@mdi/svg/svg/${name}.svg`)
  const path = /<path d="([^"]+)"/.exec(readFileSync(file, 'utf8'))
  if (!path) throw new Error(`The icon ${name} is not a single outline`)
  return JSON.stringify(path[1])
}
