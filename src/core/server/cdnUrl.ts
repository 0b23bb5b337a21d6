import { CDN_EXEMPT_LABELS, CONTENT_HOST_LABEL } from '../buildSettings'

/**
 * The CDN URL for a path that the organisation serves from a CDN; other paths are returned
 * unchanged. `hosts` maps "/" plus the path to a URL, or to true for the default CDN host.
 */
export function getCdnUrl(
  path: string,
  base: string,
  hosts: Readonly<Record<string, string | boolean>> = {},
): string {
  const host = hosts[`/${path}`]
  if (!host) return path
  const url = new URL(base)
  if (typeof host === 'string' && host.startsWith('https://')) {
    try {
      url.host = new URL(host).host
    } catch {
      console.warn(`Invalid setting for FF-use-cdn: ${host}`)
    }
  } else {
    const [first = '', ...rest] = url.hostname.split('.')
    if (!CDN_EXEMPT_LABELS.includes(first))
      url.hostname = [first, CONTENT_HOST_LABEL, ...rest].join('.')
  }
  url.pathname = path
  return url.href
}
