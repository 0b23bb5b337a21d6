import { loaders } from 'virtual:texts'
import { fetchCode } from '@/core/fetchCode'

/** Loads the texts shipped with the client: for the locale, else its language, else English. */
export async function fetchOwnTexts(locale: string) {
  const [main = ''] = locale.split('-')
  const load = loaders[locale.toLowerCase()] ?? loaders[main.toLowerCase()] ?? loaders.en
  return load ? (await fetchCode(load)).texts : {}
}
