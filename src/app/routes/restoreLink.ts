import { RESTORE_LINK, setRestoreLink } from '@/session/sign-in/launchLink'

/** Never restored: the sign-in pages, and the search page of an abandoned booking. */
const neverRestored = /^\/(pre-login|auth|logout|code|loading)(\/|$)|^\/book$/

export function validRestore(link: string) {
  // Links of the custom scheme may hold a route as well.
  const route = link.startsWith('/') ? link : link.replace(/^[^#]*#?/, '')
  return link !== '' && !neverRestored.test(route.replace(/[?#].*/, ''))
}

/** The route of a web link, or a custom-scheme link unchanged; undefined for any other. */
export function routeOfLink(link: string) {
  if (link.startsWith('/')) return link
  if (!URL.canParse(link)) return undefined
  const { protocol, hash } = new URL(link)
  if (protocol === 'fennoro:') return link
  return protocol === 'https:' ? hash.slice(1) : undefined
}

/** Remembers the page to open next; a bare "/" names none. */
export function storeRestoreLink(link: string) {
  const route = routeOfLink(link) ?? ''
  if (route !== '/' && validRestore(route)) setRestoreLink(route)
}

export function clearRestoreLink() {
  setRestoreLink(undefined)
}

export function storedRestoreLink() {
  const link = localStorage.getItem(RESTORE_LINK) ?? ''
  return validRestore(link) ? link : ''
}
