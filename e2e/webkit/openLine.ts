import { once } from 'node:events'
import { createServer, request, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'

interface Exchange {
  path: string
  sent: string
  status: number
  answer: string
}

/**
 * A proxy between the browser and the demo server, since WebDriver can neither watch nor change
 * requests.
 */
export async function openLine(baseURL: string) {
  const line = {
    /** The client's address, by way of the proxy. */
    address: new URL(baseURL),
    exchanges: [] as Exchange[],
    /** Requests for these paths lose their connection. */
    dropped: undefined as RegExp | undefined,
    /** By a part of the path: what makes another answer of the demo server's. */
    changes: {} as Record<string, (answer: object) => object>,
    /** The last exchange with this endpoint. */
    last: (name: string) => line.exchanges.findLast(({ path }) => path.endsWith(`/${name}`)),
    close() {
      server.close()
      server.closeAllConnections()
    },
  }

  async function pass(incoming: IncomingMessage) {
    const { url: path = '/', method, headers } = incoming
    if (line.dropped?.test(path)) throw new Error('The connection is lost')
    const sent = await buffer(incoming)
    const forwarded = request({ host: '127.0.0.1', port, path, method, headers, agent: false })
    const [response]: IncomingMessage[] = await once(forwarded.end(sent), 'response')
    const status = response.statusCode ?? 500
    let body = await buffer(response)
    line.exchanges.push({ path, sent: String(sent), status, answer: String(body) })
    for (const [part, change] of Object.entries(line.changes)) {
      if (!path.includes(part)) continue
      body = Buffer.from(JSON.stringify(change(JSON.parse(String(body)))))
      delete response.headers['content-length']
    }
    return { status, headers: response.headers, body }
  }

  const { port } = line.address
  const server = createServer((incoming, outgoing) => {
    pass(incoming).then(
      ({ status, headers, body }) => outgoing.writeHead(status, headers).end(body),
      () => outgoing.destroy(),
    )
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  line.address.port = String((server.address() as AddressInfo).port)
  return line
}

export type Line = Awaited<ReturnType<typeof openLine>>
