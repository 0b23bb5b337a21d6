import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

/** A text in several languages. */
type Translations = Record<string, string | undefined>

const folder = join(import.meta.dirname, '../src/session/texts')
const registry = 'virtual:texts'
const prefix = `${registry}/`

/** The languages that the sign-in pages offer. Each of the client's own texts is in all of them. */
export const signInLanguages = ['en', 'de', 'es', 'fr', 'fr-ca', 'pt']

/**
 * Makes a module for each language of the client's own texts, `virtual:texts` with a loader for
 * each, and the files that the sign-in pages read, such as `translations/de/login.json`.
 */
export function texts(): Plugin {
  const isOurs = (id: string) => id === registry || id.startsWith(prefix)
  return {
    name: 'texts',
    resolveId: (id) => (isOurs(id) ? `\0${id}` : undefined),
    load(id) {
      if (id === `\0${registry}`) return registryModule()
      if (!id.startsWith(`\0${prefix}`)) return undefined
      const language = id.slice(prefix.length + 1)
      return `export const texts = ${JSON.stringify(textsIn(language, readTexts()))}`
    },
    hotUpdate({ file }) {
      if (!file.startsWith(folder)) return undefined
      const modules = [...this.environment.moduleGraph.idToModuleMap.values()]
      return modules.filter(({ id }) => id && isOurs(id.slice(1)))
    },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const path = request.url?.split('?')[0]?.replace(server.config.base, '')
        const language = signInLanguages.find((language) => signInFile(language) === path)
        if (!language) return next()
        response.setHeader('content-type', 'application/json')
        response.end(signInTexts(language))
      })
    },
    generateBundle() {
      for (const language of signInLanguages) {
        const source = signInTexts(language)
        this.emitFile({ type: 'asset', fileName: signInFile(language), source })
      }
    },
  }
}

/** All of the client's own texts by their keys, or those of one file. */
export function readTexts(files = readdirSync(folder)): Record<string, Translations> {
  const read = (file: string) => JSON.parse(readFileSync(join(folder, file), 'utf8'))
  return Object.assign({}, ...files.map(read))
}

function registryModule() {
  const languages = new Set(Object.values(readTexts()).flatMap(Object.keys))
  const loaders = [...languages].map((name) => `'${name}': () => import('${prefix}${name}')`)
  return `export const loaders = {${loaders.join()}}`
}

/** A missing text falls back to the base language (fr-ca to fr), then to English. */
function textsIn(language: string, all: Record<string, Translations>) {
  const [main = ''] = language.split('-')
  const text = (given: Translations) => given[language] ?? given[main] ?? given.en
  return Object.fromEntries(Object.entries(all).map(([key, given]) => [key, text(given)]))
}

function signInTexts(language: string) {
  return JSON.stringify(textsIn(language, readTexts(['sign-in.json'])))
}

/** English lies in the top folder. */
function signInFile(language: string) {
  return `translations/${language === 'en' ? '' : `${language}/`}login.json`
}
