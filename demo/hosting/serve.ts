/*
 * Runs the demo as a standalone HTTP server, for the booking server's paths as well as the
 * client's built files. Requests are routed by path: server paths go to the demo organisation,
 * paths below the client's home go to a file, and the rest are redirected to that home. The
 * planning socket shares the port and the demo instance. The folder of client files is state that
 * `open` sets once listening has begun; until then file requests get a 503.
 */
import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { extname, join, normalize } from 'node:path'
import { percentDecoded } from '@/core/text/percentDecoded'
import { answer } from './nodeAdapter'
import { createDemoServer } from '../server'
import { attachPlanning } from './planningSocket'
import { isServerPath } from './serverPaths'

const home = '/apps/mobile/'

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.ico': 'image/x-icon',
}

/** Loopback only, because the demo's passwords are public. */
const ownComputer = '127.0.0.1'

/**
 * Starts listening at once; port 0 picks a free one. The client's files are served once `open`
 * is called with their folder. `scale` makes the organisation a large one.
 */
export async function listen(port: number, host = ownComputer, scale = false) {
  // Tests set FIXED_HOURS, to find the same working day at any hour.
  const demo = createDemoServer({ restless: true, scale, flexibleHours: !process.env.FIXED_HOURS })
  let folder = ''
  async function respond(request: IncomingMessage, response: ServerResponse) {
    const { pathname } = new URL(`http://localhost${request.url}`)
    if (isServerPath(pathname)) await answer(demo, request, response)
    else if (pathname.startsWith(home)) sendFile(folder, pathname, request, response)
    else response.writeHead(302, { location: home }).end()
  }
  const server = createServer((request, response) => {
    // Without this catch a failed request would be an unhandled rejection, and its client would
    // wait for a response that never comes.
    respond(request, response).catch((error: unknown) => {
      console.error(error)
      response.writeHead(500).end()
    })
  })
  const planning = attachPlanning(server, async () => demo)
  // A port that is in use is reported as an error event and not as an exception, so the promise
  // has to reject on it.
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, host, resolve)
  })
  // With port 0 the system chooses, so the real number can be read only after listening has begun.
  const address = server.address()
  return {
    port: typeof address === 'object' && address ? address.port : port,
    open: (path: string) => void (folder = path),
    // Closing the Socket.IO server also closes the HTTP server that it is attached to.
    close: () => planning.close(),
  }
}

function sendFile(
  folder: string,
  pathname: string,
  request: IncomingMessage,
  response: ServerResponse,
) {
  if (!folder) {
    response.writeHead(503, { 'retry-after': '5' }).end('The client is still being built.')
    return
  }
  // Made absolute before joining, so that no ".." leads out of the folder.
  const name = normalize(`/${percentDecoded(pathname.slice(home.length))}`)
  // For /apps/mobile/ nothing is left after the home, so the name is "/" and index.html is sent.
  // For /apps/mobile/assets/a.js it is /assets/a.js.
  const file = join(folder, name === '/' ? 'index.html' : name)
  // A directory exists too but cannot be streamed, hence the second test.
  if (!existsSync(file) || !statSync(file).isFile()) {
    response.writeHead(404).end()
    return
  }
  const accepted = String(request.headers['accept-encoding'] ?? '')
  // Brotli is listed first, so it wins if the client accepts both and both packed copies exist.
  // The content type below still comes from the unpacked name.
  const packed = [
    { encoding: 'br', path: `${file}.br` },
    { encoding: 'gzip', path: `${file}.gz` },
  ].find(({ encoding, path }) => accepted.includes(encoding) && existsSync(path))
  response.writeHead(200, {
    'content-type': types[extname(file)] ?? 'application/octet-stream',
    // Files below assets/ carry a digest in their name and never change.
    'cache-control': name.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
    vary: 'accept-encoding',
    ...(extname(file) === '.html' && {
      'content-security-policy': readFileSync(
        join(folder, 'content-security-policy.txt'),
        'utf8',
      ).trim(),
    }),
    ...(packed && { 'content-encoding': packed.encoding }),
  })
  createReadStream(packed?.path ?? file).pipe(response)
}

export function greeting(port: number) {
  return `
  http://localhost:${port}${home}

  Organisation  demo
  People        employee@demo.example, scheduler@demo.example, admin@demo.example
  Password      demo

  Organisation  sso, for single sign-on

  Auto-booking  http://localhost:${port}${home}#/orvanta
  Mail          http://localhost:${port}/demo/mail
  Codes         http://localhost:${port}/demo/codes
  Phone         http://localhost:${port}/demo/phone
  Usage         http://localhost:${port}/demo/usage
`
}
