import { percentDecoded } from './text/percentDecoded'

/** The page's cookie of that name, or an empty text. */
export function getCookie(name: string): string {
  const prefix = `${name}=`
  const cookie = document.cookie
    .split(';')
    .map((part) => percentDecoded(part.trimStart()))
    .find((part) => part.startsWith(prefix))
  return cookie?.slice(prefix.length) ?? ''
}
