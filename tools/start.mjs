// Builds the client for the demo organisation and serves both: npm start.
import { fileURLToPath } from 'node:url'
import { build, runnerImport } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
const { module } = await runnerImport(`${root}demo/serve.ts`, {
  root,
  resolve: { alias: { '@': `${root}src` } },
})
const port = Number(process.env.PORT ?? 8080)
const server = await module.listen(port).catch((error) => {
  if (error.code !== 'EADDRINUSE') throw error
  console.error(`Port ${port} is taken. Choose another one: PORT=${port + 1} npm start`)
  process.exit(1)
})
console.log('Building the client …')
await build({ root, mode: 'demo', logLevel: 'warn' })
server.open(`${root}dist`)
console.log(module.greeting(port))
