import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'
import { runnerImport } from 'vite'
import { installPackages, runInstaller } from './install.mjs'

const { module } = await runnerImport(fileURLToPath(new URL('chromium.ts', import.meta.url)))

/** Installs Chromium for the tests if there is none: with apt, or else with Playwright. */
export function ensureChromium() {
  if (module.findChromium() || existsSync(chromium.executablePath())) return
  console.log('No Chromium found: installing one.')
  const installed =
    installPackages('chromium') ||
    runInstaller('npx', '--no-install', 'playwright', 'install', 'chromium')
  if (installed) return
  console.error('The tests need Chromium: install it, or name it in the setting CHROMIUM.')
  process.exit(1)
}
