import { execFileSync } from 'node:child_process'
import { createHash, X509Certificate } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { request } from 'node:http'
import { createSecureServer } from 'node:http2'
import { join } from 'node:path'
import { brotliCompressSync, constants } from 'node:zlib'

const packable = /json|text|javascript/
const quick = { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } }
/** HTTP/2 has no such headers. */
const ofConnection = ['connection', 'keep-alive', 'transfer-encoding', 'content-length']

/**
 * A reverse proxy as the README recommends: HTTP/2 with compressed responses. Returns its port and
 * the Chromium flag that trusts its certificate, which is written to `folder`.
 */
export async function serveCompressed(port, folder) {
  const { key, cert } = makeCertificate(folder)
  const server = createSecureServer({ key, cert, allowHTTP1: true }, (incoming, outgoing) => {
    const headers = Object.entries(incoming.headers).filter(([name]) => !name.startsWith(':'))
    const { method, url: path, authority } = incoming
    const asked = request(
      { port, method, path, headers: { host: authority, ...Object.fromEntries(headers) } },
      async (answer) => {
        const content = Buffer.concat(await answer.toArray())
        const isPacked = answer.headers['content-encoding'] || content.length < 200
        const isPackable = !isPacked && packable.test(answer.headers['content-type'])
        const kept = Object.entries(answer.headers).filter(([name]) => !ofConnection.includes(name))
        outgoing.writeHead(answer.statusCode, {
          ...Object.fromEntries(kept),
          ...(isPackable && { 'content-encoding': 'br' }),
        })
        outgoing.end(isPackable ? brotliCompressSync(content, quick) : content)
      },
    )
    asked.on('error', () => outgoing.destroy())
    incoming.pipe(asked)
  })
  await new Promise((resolve) => server.listen(0, '127.0.0.1', resolve))
  return {
    port: server.address().port,
    trust: `--ignore-certificate-errors-spki-list=${fingerprint(cert)}`,
    close: () => server.close(),
  }
}

function makeCertificate(folder) {
  const [key, cert] = ['key.pem', 'cert.pem'].map((name) => join(folder, name))
  const kind = ['-x509', '-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes']
  const files = ['-keyout', key, '-out', cert]
  execFileSync('openssl', ['req', ...kind, ...files, '-subj', '/CN=localhost'], { stdio: 'pipe' })
  return { key: readFileSync(key), cert: readFileSync(cert) }
}

function fingerprint(cert) {
  const key = new X509Certificate(cert).publicKey.export({ type: 'spki', format: 'der' })
  return createHash('sha256').update(key).digest('base64')
}
