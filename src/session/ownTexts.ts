import { loaders } from 'virtual:texts'
import { fetchCode } from '@/core/fetchCode'

/** The texts that the client brings itself, in a language or the nearest that there is. */
export async function fetchOwnTexts(locale: string) {
  const [main = ''] = locale.split('-')
  const load = loaders[locale.toLowerCase()] ?? loaders[main.toLowerCase()] ?? loaders.en
  return load ? (await fetchCode(load)).texts : {}
}
