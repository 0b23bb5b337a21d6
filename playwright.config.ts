import { defineConfig } from '@playwright/test'
import { findChromium } from './tools/chromium'

// Two runs at once take a port each.
const port = Number(process.env.PORT ?? 8181)

/** What is the same at any width is tried on phones alone. */
const atAnyWidth = [
  'access-card',
  'content-security-policy',
  'end-of-login',
  'phone',
  'phone-edges',
  'recurrence',
  'sign-in',
  'start-up',
  'travelling',
]

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  // Other work on the machine makes a page slow, not wrong.
  expect: { timeout: 10_000 },
  workers: process.env.CI ? 4 : undefined,
  // Told as flaky, to be mended.
  retries: process.env.CI ? 1 : 0,
  reporter: [['list']],
  use: {
    baseURL: `http://localhost:${port}/apps/mobile/`,
    launchOptions: { executablePath: findChromium() },
    trace: 'retain-on-failure',
  },
  projects: [
    {
      name: 'phone',
      use: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
    },
    {
      name: 'desktop',
      testIgnore: atAnyWidth.map((name) => `**/${name}.test.ts`),
      use: { viewport: { width: 1440, height: 900 } },
    },
  ],
  webServer: {
    command: 'node tools/start.mjs',
    env: { PORT: String(port), FIXED_HOURS: '1' },
    url: `http://localhost:${port}/apps/mobile/index.html`,
    timeout: 120_000,
  },
})
