/*
 * Turns a Node request into a web-standard Request, lets the demo server answer it, and writes the
 * resulting status, headers and body back to Node's response.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { DemoServer } from '../server'

/** Adapts Node's request and response to the demo server's `fetch`. */
export async function answer(
  demo: DemoServer,
  incoming: IncomingMessage,
  outgoing: ServerResponse,
) {
  const response = await demo.fetch(await toRequest(incoming))
  outgoing.statusCode = response.status
  for (const [name, value] of response.headers) {
    if (name !== 'set-cookie') outgoing.setHeader(name, value)
  }
  // Headers yields each cookie as a separate entry and setHeader replaces earlier values, so the
  // loop above would keep only the last cookie. An array is sent as one header line per cookie.
  const cookies = response.headers.getSetCookie()
  if (cookies.length) outgoing.setHeader('set-cookie', cookies)
  outgoing.end(Buffer.from(await response.arrayBuffer()))
}

async function toRequest(incoming: IncomingMessage) {
  const chunks: Uint8Array[] = []
  for await (const chunk of incoming) chunks.push(chunk)
  const headers = new Headers()
  for (const [name, value] of Object.entries(incoming.headers)) {
    for (const each of [value ?? []].flat()) headers.append(name, each)
  }
  const { method = 'GET', url = '/' } = incoming
  // Behind a reverse proxy, URLs in responses must use the proxy's scheme and host.
  const scheme = headers.get('x-forwarded-proto') === 'https' ? 'https' : 'http'
  // The Request constructor throws if GET or HEAD comes with a body, even an empty one.
  return new Request(new URL(url, `${scheme}://${incoming.headers.host ?? 'localhost'}`), {
    method,
    headers,
    body: method === 'GET' || method === 'HEAD' ? undefined : Buffer.concat(chunks),
  })
}
