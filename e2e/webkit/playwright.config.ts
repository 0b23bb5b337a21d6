import { defineConfig } from '@playwright/test'
import chromium from '../../playwright.config'

// For the browser, too: the demo's working day then lies around the middle of the scheduler's.
process.env.TZ = 'Europe/London'

// Playwright only runs the steps and the demo server here; `Browser` drives WebKitGTK.
export default defineConfig({
  testMatch: '*.webkit.ts',
  outputDir: '../../test-results',
  // Without a graphics card, every frame is painted by the processor.
  timeout: 240_000,
  expect: { timeout: 30_000 },
  // WebKitGTK itself crashes now and then. A second try is told as flaky.
  retries: 1,
  reporter: [['list', { printSteps: true }]],
  use: { baseURL: chromium.use?.baseURL },
  webServer: [chromium.webServer ?? []].flat().map((server) => ({ ...server, cwd: '../..' })),
})
