import { resetCaches } from '../caches/cacheResets'
import type { CookieDuration } from '../codes'
import { host } from '../host'
import type { Language, LanguagePack, TextTree } from '../records/languagePack'
import { addHeaderAuthToken, get, getOptions, post, request, webapi } from '../server/transport'

export function getLanguagePackNoAuth(languageid: string, dbtoken: string) {
  return post<TextTree>('webapi/languages/getlanguagepacknoauth', { languageid, dbtoken })
}

export async function getLanguagePack(language: string, namespace: string): Promise<LanguagePack> {
  const query = `km=${encodeURIComponent(namespace)}&l=${encodeURIComponent(language)}`
  const options = getOptions(addHeaderAuthToken({}))
  const response = await request(`webapi/languages/getlanguagepack?${query}`, options, true)
  return response.json()
}

export function getAllLanguages() {
  return get<Language[]>('webapi/languages/getalllanguages')
}

/** Answers a new login token when the language comes with one. */
export async function saveUserLanguage(language: string, cookieduration: CookieDuration) {
  const body = { language, cookieduration }
  const token = await webapi<string | undefined>('webapi/languages/setuserlanguage', body)
  if (!token) return undefined
  resetCaches(['tags'])
  host().authkit().validateToken(token)
  return token
}
