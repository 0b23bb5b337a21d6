import { findCommand } from './findCommand.ts'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** The browser of the tests: the setting CHROMIUM, or what the PATH offers, or else Playwright's own. */
export function findChromium(): string | undefined {
  return process.env.CHROMIUM || findCommand(...names)
}
