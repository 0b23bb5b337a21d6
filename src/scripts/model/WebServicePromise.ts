import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { isServiceHost } from '@/core/server/isServiceHost'
import { HTTP_HEADERS, HTTP_METHODS, request } from '@/core/server/transport'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { requestOptionDefaults } from './requestOptionDefaults'

interface ScriptRequest {
  url: string
  data?: Record<string, unknown>
  headers?: Record<string, string>
  type?: string
  method?: string
}

/**
 * Sends a request for a script. Only requests to the booking service carry the login token, and a
 * script can't supply its own. Scripts call it with `new` or without.
 */
export function WebServicePromise({ url, data, headers, type, method }: ScriptRequest) {
  const { token: _, ...body } = data ?? {}
  const sent = Object.fromEntries(
    Object.entries(headers ?? {}).filter(
      ([name]) => name.toLowerCase() !== HTTP_HEADERS.AUTH_TOKEN,
    ),
  )
  const path = url.replace(/^\/(?!https:\/\/)/, '')
  const isGet = (type ?? method) === HTTP_METHODS.GET

  if (isOwnAddress(path, HOSTDOMAIN.value)) {
    const { token } = useAuthkitStore()
    sent[HTTP_HEADERS.AUTH_TOKEN] = token
    body.token = token
  }
  const options = requestOptionDefaults(body, sent)
  if (isGet) Object.assign(options, { method: HTTP_METHODS.GET, body: undefined })
  return request<unknown>(path, options)
}

/** Checks the resolved URL: "//other.example/x" looks like a path but names another host. */
function isOwnAddress(path: string, server: string | null) {
  const base = new URL(server ?? '', location.origin)
  const address = path.startsWith('https://') ? path : `${server ?? ''}/${path}`
  const { origin, protocol, hostname } = new URL(address, base)
  if (origin === base.origin) return true
  return protocol === 'https:' && isServiceHost(hostname)
}
