import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { CONTEXT_VALUES, HTTP_HEADERS, HTTP_METHODS } from '@/core/server/transport'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** Calls of the server that don't take the login token in the body. */
const EXTERNAL_API = '/webapi/externalapi/'

/**
 * Sends a request for a script, which never sees the login token: it is added here, and only for
 * the booking server's origin. Returns the response body, whatever the status.
 */
export async function fetchForScript(
  url: string,
  data: RequestInit | null | undefined,
  signal: AbortSignal,
) {
  const server = HOSTDOMAIN.value ?? location.origin
  const address = new URL(URL.canParse(url) ? url : server + url)
  const options = address.origin === new URL(server).origin ? asPerson(address, data ?? {}) : data
  const response = await fetch(address, { ...options, signal })
  return response.arrayBuffer()
}

function asPerson({ pathname }: URL, data: RequestInit): RequestInit {
  const { token } = useAuthkitStore()
  const headers = new Headers({
    [HTTP_HEADERS.CONTENT_TYPE]: HTTP_HEADERS.APPLICATION_JSON,
    [HTTP_HEADERS.AUTH_TOKEN]: token,
    [HTTP_HEADERS.ORVANTA]: CONTEXT_VALUES.VX3_PUBLIC,
  })
  new Headers(data.headers).forEach((value, name) => headers.set(name, value))

  const method = data.method ?? HTTP_METHODS.POST
  let body = data.body ?? '{}'
  if (data.method === HTTP_METHODS.POST && data.body && !pathname.startsWith(EXTERNAL_API)) {
    body = withToken(data.body, token)
  }
  const takesNoBody = /^(get|head)$/i.test(method)
  return {
    credentials: 'same-origin',
    ...data,
    method,
    headers,
    body: takesNoBody ? undefined : body,
  }
}

/** Adds the token to a JSON object that has none; any other body is left as it is. */
function withToken(body: BodyInit, token: string) {
  try {
    const fields: unknown = JSON.parse(String(body))
    if (!fields || typeof fields !== 'object' || Array.isArray(fields)) return body
    return 'token' in fields && fields.token ? body : JSON.stringify({ ...fields, token })
  } catch {
    return body
  }
}
