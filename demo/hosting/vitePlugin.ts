import type { Plugin } from 'vite'
import { answer } from './nodeAdapter.ts'
import type { DemoServer } from '../server.ts'
import { isServerPath } from './serverPaths.ts'

/** The demo organisation on the development server's own origin, so that cookies work as in production. */
export function demoServer(): Plugin {
  return {
    name: 'demo-server',
    // Not in component tests, which import the demo organisation from the very path that it answers.
    apply: (_config, { command }) => command === 'serve' && !process.env.VITEST,
    configureServer(server) {
      let demo: Promise<DemoServer> | undefined
      // Loaded through Vite, since the demo organisation uses the client's own records and dates.
      const load = () =>
        server
          .ssrLoadModule('/demo/server.ts')
          .then((module) => module.createDemoServer({ restless: true }))
      server.middlewares.use((request, response, next) => {
        const { pathname } = new URL(request.url ?? '/', 'http://localhost')
        if (!isServerPath(pathname)) return next()
        demo ??= load()
        demo.then((loaded) => answer(loaded, request, response)).catch(next)
      })
    },
  }
}
