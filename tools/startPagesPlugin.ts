import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import type { Plugin, Rolldown } from 'vite'
import { contentSecurityPolicy } from './contentSecurityPolicy.ts'
import { readTexts } from './textsPlugin.ts'

const teamsLibrary = 'https://res.cdn.office.net/teams-js/2.18.0/js/MicrosoftTeams.min.js'

/**
 * Makes the start page of the Microsoft Teams tab from the ordinary one: the same page, with the
 * Teams client library in front of the application's script. The library on the page is all that
 * tells the application that it runs in Teams.
 */
export function startPages(): Plugin {
  let root = ''
  let version = ''
  return {
    name: 'start-pages',
    configResolved(config) {
      root = config.root
      version = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).version
    },
    transformIndexHtml: {
      order: 'pre',
      handler(page, { server }) {
        const named = page
          .replaceAll('%VERSION%', version)
          .replace(
            "'%TOO_OLD_TEXTS%'",
            JSON.stringify(readTexts(['start-page.json'])['login.browser-too-old']),
          )
        // Only a built client has such files.
        return server ? named.replaceAll(/%(SIGNED_IN|TEXT)_FILES%/g, '') : named
      },
    },
    configureServer(server) {
      server.middlewares.use(async (request, response, next) => {
        if (!request.url?.startsWith(`${server.config.base}teams.html`)) return next()
        const page = readFileSync(join(root, 'index.html'), 'utf8')
        response.setHeader('content-type', 'text/html')
        response.end(await server.transformIndexHtml(request.url, forTeams(page)))
      })
    },
    transform: {
      filter: { id: /vite\/preload-helper/ },
      handler: furtherStylesLast,
    },
    // After Vite's own step, which puts the built page into the bundle.
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const page = bundle['index.html']
        if (page?.type !== 'asset') return
        const signedIn = filesOf(bundle, ['signed-in'])
        const sheets = sheetsOf(bundle, [...filesOf(bundle, ['next-step']), ...signedIn])
        for (const file of Object.values(bundle))
          if (file.type === 'chunk' && (file.isEntry || signedIn.includes(file.fileName)))
            file.code = compileAtOnce(file.code)
        page.source = paintFirst(String(page.source), sheets)
          .replaceAll('%SIGNED_IN_FILES%', signedIn.join(' '))
          .replace('%TEXT_FILES%', JSON.stringify(textFiles(bundle)))
        this.emitFile({
          type: 'asset',
          fileName: 'teams.html',
          source: forTeams(String(page.source)),
        })
        // For the web server that hands the pages out.
        const policy = contentSecurityPolicy(String(page.source), [teamsLibrary])
        this.emitFile({
          type: 'asset',
          fileName: 'content-security-policy.txt',
          source: `${policy}\n`,
        })
        this.emitFile({
          type: 'asset',
          fileName: 'content-security-policy.conf',
          source: `add_header Content-Security-Policy "${policy}" always;\n`,
        })
      },
    },
  }
}

/** The scripts with these names and all that they need, apart from the first script. */
function filesOf(bundle: Rolldown.OutputBundle, names: string[]) {
  const found = new Set<string>()
  const add = (name: string) => {
    const file = bundle[name]
    if (file?.type !== 'chunk' || file.isEntry || found.has(name)) return
    found.add(name)
    file.imports.forEach(add)
  }
  for (const { type, name, fileName } of Object.values(bundle))
    if (type === 'chunk' && names.includes(name)) add(fileName)
  return [...found]
}

function sheetsOf(bundle: Rolldown.OutputBundle, scripts: string[]) {
  const sheets = scripts.flatMap((name) => {
    const file = bundle[name]
    return file?.type === 'chunk' ? [...(file.viteMetadata?.importedCss ?? [])] : []
  })
  return [...new Set(sheets)]
}

/** The client's own texts, by their language. */
function textFiles(bundle: Rolldown.OutputBundle) {
  return Object.fromEntries(
    Object.values(bundle).flatMap((file) => {
      const language = file.type === 'chunk' && file.facadeModuleId?.split('virtual:texts/')[1]
      return language ? [[language, file.fileName]] : []
    }),
  )
}

/**
 * Moves the page's style sheet, and those of the possible first pages, to the styles marker after
 * the placeholder markup. A browser paints what precedes a sheet without waiting for it, but runs
 * the application's script only once the sheet has loaded.
 */
function paintFirst(page: string, sheets: string[]) {
  if (!page.includes('<!-- styles -->')) throw new Error('The page has no place for its styles')
  const [own = ''] = page.match(/<link rel="stylesheet"[^>]*>/) ?? []
  const further = sheets.map((name) => own.replace(/href="[^"]*"/, `href="./${name}"`))
  return page.replace(own, '').replace('<!-- styles -->', [own, ...further].join(''))
}

/** Vite adds further sheets to the page's head, where they would come before those in its body. */
function furtherStylesLast(preloadHelper: string) {
  const added = 'document.head.appendChild('
  if (!preloadHelper.includes(added)) throw new Error('Vite adds style sheets in another way now')
  return preloadHelper.replace(added, 'document.body.appendChild(')
}

/**
 * Lets browsers compile a script of the first pages while it arrives. Left to themselves they compile
 * each function when it is first called, which on a phone holds up the first page by a fifth.
 */
function compileAtOnce(script: string) {
  return `//# allFunctionsCalledOnLoad\n${script}`
}

export function forTeams(page: string) {
  const script = `<script src="${teamsLibrary}" integrity="${libraryDigest()}" crossorigin="anonymous"></script>`
  return page.replace('</title>', `</title>\n    ${script}`)
}

/** Hashes the installed package, which has the same file as the CDN for the same version. */
function libraryDigest() {
  const file = createRequire(import.meta.url).resolve('@microsoft/teams-js')
  const library = readFileSync(file.replace(/[^/\\]+$/, 'MicrosoftTeams.min.js'))
  return `sha384-${createHash('sha384').update(library).digest('base64')}`
}
