/*
 * Pins down which navigation a phone shows per route, in a browser and in Teams. A chat over the
 * agenda keeps the agenda's navigation, while the engine's home page under the same prefix has
 * none.
 */
import { expect, test } from 'vitest'
import { phoneNavigation } from './phoneNavigation'

test.each([
  ['authenticated.agenda', 'tab-bar', 'menu-button'],
  ['authenticated.agenda.chat.chat', 'tab-bar', 'menu-button'],
  ['authenticated.agenda.chat.home-page', undefined, undefined],
  ['authenticated.scan', 'tab-bar', undefined],
  ['authenticated.scheduler', 'tab-bar', 'tab-bar'],
  ['authenticated.settings.index', 'tab-bar', undefined],
  ['authenticated.settings.theme', undefined, undefined],
  ['authenticated.book', undefined, undefined],
])('%s: %s in a browser, %s in Teams', (page, inBrowser, inTeams) => {
  expect([phoneNavigation(page, false), phoneNavigation(page, true)]).toEqual([inBrowser, inTeams])
})
