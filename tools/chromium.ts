import { findCommand } from './findCommand.ts'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** The tests' browser: $CHROMIUM, or else one on the PATH. Undefined means Playwright's own. */
export function findChromium(): string | undefined {
  return process.env.CHROMIUM || findCommand(...names)
}
