// Builds the client for the demo organisation and serves both: npm start.
import { build } from 'vite'
import { importSource, root } from './importSource.mjs'

const { listen, greeting } = await importSource('demo/hosting/serve.ts')
const port = Number(process.env.PORT || 8080)
const host = process.env.HOST || undefined
const refusals = {
  EADDRINUSE: `Port ${port} is taken. Choose another one: PORT=${port + 1} npm start`,
  EACCES: `Port ${port} is not for everybody. Choose a higher one: PORT=8080 npm start`,
  EADDRNOTAVAIL: `This computer has no address “${host}”. For all of its addresses: HOST=0.0.0.0 npm start`,
  ENOTFOUND: `Nobody knows the address “${host}”. For all addresses of this computer: HOST=0.0.0.0 npm start`,
  ERR_SOCKET_BAD_PORT: `There is no port “${process.env.PORT}”. Choose one: PORT=8080 npm start`,
}
const server = await listen(port, host).catch((error) => {
  if (!refusals[error.code]) throw error
  console.error(refusals[error.code])
  process.exit(1)
})
console.log('Building the client …')
await build({ root, mode: 'demo', logLevel: 'warn' })
server.open(`${root}dist`)
console.log(greeting(server.port))
