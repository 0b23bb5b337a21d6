import { notFound, type Endpoints, type OpenEndpoints } from '../endpoint'
import type { Organisations } from './signIn'
import type { Sessions } from './sessions'

const languages = [
  { languageid: 'en', name: 'English', enabled: true },
  { languageid: 'de', name: 'Deutsch', enabled: true },
  { languageid: 'ar', name: 'العربية', enabled: true },
]

type Texts = Record<string, string>

// Eager: under `npm start`, the module loader has closed by the time a pack is requested.
const packs = import.meta.glob<Texts>('../texts/*/*.json', { import: 'default', eager: true })

function findLanguage(wanted: string) {
  const id = wanted.toLowerCase()
  const known = (part?: string) => languages.find(({ languageid }) => languageid === part)
  return (known(id) ?? known(id.split('-')[0]))?.languageid ?? 'en'
}

/** The texts of one namespace, falling back to English for missing keys. */
function readPack(language: string, namespace: string) {
  const texts = (id: string) => packs[`../texts/${id}/${namespace}.json`]
  return nest({ ...texts('en'), ...texts(language) })
}

type Nested = { [name: string]: string | Nested }

/** Turns dotted keys into nested objects. */
export function nest(texts: Texts): Nested {
  const root: Nested = {}
  // Sorted, so that a key comes before the longer ones that begin with it.
  for (const [key, text] of Object.entries(texts).toSorted(([a], [b]) => (a < b ? -1 : 1))) {
    const names = key.split('.')
    let record = root
    while (names.length > 1) {
      const next = (record[names[0] ?? ''] ??= {})
      // This prefix already holds a text, so the rest of the key isn't split.
      if (typeof next === 'string') break
      record = next
      names.shift()
    }
    record[names.join('.')] = text
  }
  return root
}

export function languageEndpoints(sessions: Sessions): Endpoints {
  return {
    'GET webapi/languages/getalllanguages': () => languages,
    'GET webapi/languages/getlanguagepack': ({ url }) => {
      const namespace = url.searchParams.get('km') ?? ''
      const languageid = findLanguage(url.searchParams.get('l') ?? '')
      if (!packs[`../texts/en/${namespace}.json`])
        throw notFound(`There is no pack “${namespace}”.`)
      return { [namespace]: readPack(languageid, namespace), languageid }
    },
    'webapi/languages/setuserlanguage': ({ me, session, body }) => {
      const languageid = findLanguage(body.text('language'))
      if (me.language === languageid) return undefined
      me.language = languageid
      return sessions.renew(session)
    },
  }
}

export function openLanguageEndpoints(organisations: Organisations): OpenEndpoints {
  return {
    'webapi/languages/getlanguagepacknoauth': ({ body }) => {
      organisations.find(body.text('dbtoken'))
      const languageid = findLanguage(body.text('languageid'))
      return { login: readPack(languageid, 'login'), languageid }
    },
  }
}
