import { createHash } from 'node:crypto'

/** The built page's Content-Security-Policy header. `foreignScripts` are allowed script URLs. */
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
    // Users may enter any booking server, and administrators' scripts call other hosts.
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
    // Reports and the classic site are opened by posting a form to the user's booking server.
    'form-action': ["'self'", 'https:'],
  }
  return Object.entries(rules)
    .map(([name, sources]) => `${name} ${sources.join(' ')}`)
    .join('; ')
}
