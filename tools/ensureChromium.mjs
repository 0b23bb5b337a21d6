import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { runnerImport } from 'vite'

const { module } = await runnerImport(new URL('chromium.ts', import.meta.url).pathname)

/** The tests need a Chromium. Where there is none, install one by what the system offers. */
export function ensureChromium() {
  if (module.findChromium() || existsSync(chromium.executablePath())) return
  console.log('No Chromium found: installing one.')
  const asRoot = process.getuid?.() === 0
  const installed =
    (asRoot && run('apt-get', 'update') && run('apt-get', 'install', '-y', 'chromium')) ||
    run('npx', '--no-install', 'playwright', 'install', 'chromium')
  if (installed) return
  console.error('The tests need Chromium: install it, or name it in the setting CHROMIUM.')
  process.exit(1)
}

function run(command, ...options) {
  const { status } = spawnSync(command, options, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
  return status === 0
}
