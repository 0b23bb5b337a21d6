import type { Server as HttpServer } from 'node:http'
import type { Plugin } from 'vite'
import { answer } from './nodeAdapter.ts'
import type { DemoServer } from '../server.ts'
import { attachPlanning } from './planningSocket.ts'
import { isServerPath } from './serverPaths.ts'

/** The demo organisation on the development server's own origin, so that cookies work as in production. */
export function demoServer(): Plugin {
  return {
    name: 'demo-server',
    // Not in component tests: they import modules from /demo/, which this would intercept.
    apply: (_config, { command }) => command === 'serve' && !process.env.VITEST,
    configureServer(server) {
      let demo: Promise<DemoServer> | undefined
      // Loaded through Vite, since the demo organisation uses the client's own records and dates.
      const load = () =>
        (demo ??= server
          .ssrLoadModule('/demo/server.ts')
          .then((module) => module.createDemoServer({ restless: true, flexibleHours: true })))
      // In middleware mode Vite has no HTTP server to attach the socket to.
      if (server.httpServer) attachPlanning(server.httpServer as HttpServer, load)
      server.middlewares.use((request, response, next) => {
        const { pathname } = new URL(request.url ?? '/', 'http://localhost')
        if (!isServerPath(pathname)) return next()
        load()
          .then((loaded) => answer(loaded, request, response))
          .catch(next)
      })
    },
  }
}
