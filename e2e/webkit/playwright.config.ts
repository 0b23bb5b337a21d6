import { defineConfig } from '@playwright/test'
import chromium from '../../playwright.config'

// Playwright only runs the steps and the demo server here; `Browser` drives WebKitGTK.
export default defineConfig({
  testMatch: '*.webkit.ts',
  outputDir: '../../test-results',
  // Without a graphics card, every frame is painted by the processor.
  timeout: 240_000,
  expect: { timeout: 30_000 },
  retries: chromium.retries,
  reporter: [['list', { printSteps: true }]],
  use: { baseURL: chromium.use?.baseURL },
  webServer: [chromium.webServer ?? []].flat().map((server) => ({ ...server, cwd: '../..' })),
})
