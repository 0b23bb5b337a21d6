import { resetCaches } from '../caches/cacheResets'
import type { CookieDuration } from '../codes'
import { host } from '../host'
import type { Language, LanguagePack, TextTree } from '../records/languagePack'
import { rowsOf } from '../records/lists'
import { get, post, webapiChange } from '../server/transport'

export function getLanguagePackNoAuth(languageid: string, dbtoken: string) {
  return post<TextTree | undefined>('webapi/languages/getlanguagepacknoauth', {
    languageid,
    dbtoken,
  })
}

export function getLanguagePack(language: string, namespace: string) {
  const query = `km=${encodeURIComponent(namespace)}&l=${encodeURIComponent(language)}`
  return get<LanguagePack>(`webapi/languages/getlanguagepack?${query}`)
}

export async function getAllLanguages() {
  return rowsOf(await get<Language[]>('webapi/languages/getalllanguages'))
}

/** Returns the new login token, if the server issues one. */
export async function saveUserLanguage(language: string, cookieduration: CookieDuration) {
  const body = { language, cookieduration }
  const token = await webapiChange<string | undefined>('webapi/languages/setuserlanguage', body)
  if (!token) return undefined
  resetCaches(['tags'])
  host().authkit().validateToken(token)
  return token
}
