import { createHash } from 'node:crypto'

/** What the built page may do, and the scripts of others that it may run, as the value of that header. */
export function contentSecurityPolicy(page: string, foreignScripts: readonly string[]) {
  const ownScripts = [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(
    ([, code = '']) => `'sha256-${createHash('sha256').update(code).digest('base64')}'`,
  )
  const rules = {
    'default-src': ["'self'"],
    // Administrators' rules arrive from the booking server as text, and are compiled in the browser.
    'script-src': ["'self'", "'unsafe-eval'", ...ownScripts, ...foreignScripts],
    'worker-src': ["'self'", 'blob:'],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': ["'self'", 'https:', 'data:', 'blob:'],
    // People may name any booking server, and administrators' scripts ask others.
    'connect-src': ["'self'", 'https:', 'wss:'],
    // The organisation's privacy notice.
    'frame-src': ["'self'", 'https:'],
    'frame-ancestors': [
      "'self'",
      'https://teams.microsoft.com',
      'https://*.teams.microsoft.com',
      'https://*.cloud.microsoft',
    ],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    // Reports and the classic site are opened by forms, at whichever booking server people are.
    'form-action': ["'self'", 'https:'],
  }
  return Object.entries(rules)
    .map(([name, sources]) => `${name} ${sources.join(' ')}`)
    .join('; ')
}
