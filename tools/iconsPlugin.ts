import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Plugin } from 'vite'
import { everydayIcons, firstIcons, furtherIcons } from '../src/ui/icons/iconNames.ts'

const first = 'virtual:first-icons'
const everyday = 'virtual:everyday-icons'
const registry = 'virtual:icon-loaders'
const prefix = `${registry}/`

/**
 * Makes the modules `virtual:first-icons` and `virtual:everyday-icons`, which hold outlines, the module
 * `virtual:icon-loaders` with a loader for each other icon, and a small module for each of those.
 */
export function icons(): Plugin {
  return {
    name: 'icons',
    resolveId(id) {
      const isOurs = [first, everyday, registry].includes(id) || id.startsWith(prefix)
      return isOurs ? `\0${id}` : undefined
    },
    load(id) {
      if (id === `\0${first}`) return outlinesModule(firstIcons)
      if (id === `\0${everyday}`) return outlinesModule(everydayIcons)
      if (id === `\0${registry}`) return registryModule()
      if (!id.startsWith(`\0${prefix}`)) return undefined
      return `export const d = ${outline(id.slice(prefix.length + 1))}`
    },
  }
}

function outlinesModule(names: readonly string[]) {
  const outlines = names.map((name) => `'${name}': ${outline(name)}`)
  return `export const outlines = {${outlines.join()}}`
}

function registryModule() {
  const loaders = [
    ...everydayIcons.map((name) => `'${name}': everyday('${name}')`),
    ...furtherIcons.map((name) => `'${name}': () => import('${prefix}${name}')`),
  ]
  return `const everyday = (name) => async () => ({ d: (await import('${everyday}')).outlines[name] })
    export const loaders = {${loaders.join()}}`
}

function outline(name: string) {
  const file = createRequire(import.meta.url).resolve(`@mdi/svg/svg/${name}.svg`)
  const path = /<path d="([^"]+)"/.exec(readFileSync(file, 'utf8'))
  if (!path) throw new Error(`The icon ${name} is not a single outline`)
  return JSON.stringify(path[1])
}
