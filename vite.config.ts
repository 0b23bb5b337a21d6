import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import { playwright } from '@vitest/browser-playwright'
import { configDefaults, defineConfig, type TestProjectInlineConfiguration } from 'vitest/config'
import { phonePage } from './demo/phone/phonePagePlugin.ts'
import { demoServer } from './demo/hosting/vitePlugin.ts'
import { findChromium } from './tools/chromium.ts'
import { compressed } from './tools/compressedPlugin.ts'
import { furtherLicences, LICENCES } from './tools/furtherLicencesPlugin.ts'
import { icons } from './tools/iconsPlugin.ts'
import { repeatableImports } from './tools/repeatableImportsPlugin.ts'
import { retriedTestsReporter } from './tools/retriedTestsReporter.ts'
import { startPages } from './tools/startPagesPlugin.ts'
import { texts } from './tools/textsPlugin.ts'

/** Components, stores, directives and composables need a page, and a function may; others don't. */
const pageTests = [
  'src/**/{[A-Z],use[A-Z],v[A-Z]}*.test.ts',
  'src/**/*Store.test.ts',
  'src/**/*.page.test.ts',
]
/** Date reckoning has to hold wherever the device is. */
const zoneTests = ['src/**/*.zones.test.ts']
const zones = ['UTC', 'Europe/Berlin', 'America/New_York', 'Asia/Kolkata']

export default defineConfig(({ command }) => ({
  // The built client works below any path; the demo organisation serves it where single sign-on returns to.
  base: command === 'build' ? './' : '/apps/mobile/',
  // Every component here is a setup function; Vue's older form would only weigh on the first page.
  define: { __VUE_OPTIONS_API__: false },
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  plugins: [
    vue(),
    tailwindcss(),
    icons(),
    furtherLicences(),
    startPages(),
    repeatableImports(),
    phonePage(),
    texts(),
    demoServer(),
    compressed(),
  ],
  server: { port: Number(process.env.PORT ?? 8080), strictPort: true },
  build: {
    target: 'es2022',
    // Browsers that know light-dark(): a lowered one would not follow the theme's colour scheme.
    cssTarget: ['chrome123', 'safari17.5', 'firefox124'],
    license: { fileName: LICENCES },
    chunkSizeWarningLimit: 300,
    // All browsers that know the style sheet know preloading, too.
    modulePreload: { polyfill: false },
    rolldownOptions: {
      output: {
        codeSplitting: {
          // One file for each step of the way to the agenda: on a phone, a further request costs more
          // than the few bytes that it might save.
          groups: [
            { name: 'start', tags: ['$initial'], priority: 3 },
            // The agenda asks these before there is any dialog.
            { name: 'focus', test: /(overlayLayers|focusHeading)\.ts/, priority: 3 },
            { name: 'overlays', test: /(AlertDialog|FullScreenLoading)\.vue/, priority: 2 },
            {
              name: 'next-step',
              test: /sign-in\/(LoginPage|SignInProgress|FailureAlert)\.vue/,
              priority: 1,
            },
            {
              name: 'signed-in',
              test: /(AuthenticatedLayout|AgendaPage)\.vue|signedIn(Parts|Services)\.ts/,
            },
            // All further pages share a sheet.
            { name: 'further-styles', test: /[?&]type=style|\.css$/ },
            // Left to itself, the bundler makes hundreds of files of a few bytes; a page would begin with
            // fetching sixty of them.
            { name: 'shared', test: /\/src\//, minShareCount: 10 },
          ],
        },
      },
    },
  },
  test: {
    retry: process.env.CI ? 1 : 0,
    reporters: ['default', retriedTestsReporter],
    projects: [
      {
        extends: true,
        // Libraries found only once a test needs them would reload its page in the middle.
        optimizeDeps: { entries: ['src/**/*.{ts,vue}'], include: ['axe-core'] },
        // Two runs at once take a port each.
        server: { strictPort: false },
        test: {
          name: 'page',
          include: pageTests,
          setupFiles: ['tools/testPage.ts'],
          // On a busy machine each press takes half a second, and a page longer than the usual second
          // until it shows something.
          testTimeout: 30_000,
          expect: { poll: { timeout: 8_000 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findChromium() } }),
            instances: [{ browser: 'chromium', viewport: { width: 390, height: 844 } }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'plain',
          include: ['{src,demo,tools}/**/*.test.ts'],
          exclude: [...configDefaults.exclude, ...pageTests, ...zoneTests],
        },
      },
      ...zones.map((TZ): TestProjectInlineConfiguration => ({
        extends: true,
        test: { name: TZ, include: zoneTests, env: { TZ } },
      })),
    ],
  },
}))
