/*
 * Derives the phone page from the application's start page in two ways. The development server
 * makes it per request from the file on disk, while the build emits it from the finished bundle,
 * next to a shell script that it bundles separately. Both insert the script through `forPhone`.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { build, type Plugin } from 'vite'

/**
 * Adds `phone.html`: the start page, with a simulated native shell loaded before the
 * application's script. Only in the development server and the demo build.
 */
export function phonePage(): Plugin {
  const entry = join(import.meta.dirname, 'phonePage.ts')
  let root = ''
  return {
    name: 'phone-page',
    // Vitest also runs Vite with the `serve` command, hence the check of the environment.
    apply: (_config, { command, mode }) =>
      command === 'serve' ? !process.env.VITEST : mode === 'demo',
    configResolved(config) {
      root = config.root
    },
    configureServer(server) {
      const { base } = server.config
      server.middlewares.use(async (request, response, next) => {
        // Comparing just the beginning lets addresses with a query through.
        if (!request.url?.startsWith(`${base}phone.html`)) return next()
        const page = readFileSync(join(root, 'index.html'), 'utf8')
        response.setHeader('content-type', 'text/html')
        response.end(
          await server.transformIndexHtml(request.url, forPhone(page, '/demo/phone/phonePage.ts')),
        )
      })
    },
    // After the start page has its final form.
    generateBundle: {
      order: 'post',
      async handler(_options, bundle) {
        const page = bundle['index.html']
        if (page?.type !== 'asset') return
        // Ignoring the config file keeps this nested build from loading the project's plugins, and
        // `write: false` keeps its result in memory to be emitted below.
        const results = await build({
          configFile: false,
          logLevel: 'error',
          build: {
            write: false,
            lib: { entry, formats: ['es'], fileName: 'phone-shell' },
          },
        })
        // `build` may return one result, a list or a watcher. The check for `output` rules out the
        // watcher.
        const [result] = [results].flat()
        if (!result || !('output' in result)) throw new Error('The phone’s shell was not built')
        const fileName = 'phone-shell.js'
        this.emitFile({ type: 'asset', fileName, source: result.output[0].code })
        this.emitFile({
          type: 'asset',
          fileName: 'phone.html',
          source: forPhone(String(page.source), `./${fileName}`),
        })
      },
    },
  }
}

function forPhone(page: string, script: string) {
  // Module scripts run in document order, so the position in the head matters.
  return page.replace('</title>', `</title>\n    <script type="module" src="${script}"></script>`)
}
