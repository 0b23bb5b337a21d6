import { expect, test } from 'vitest'
import { clearRestoreLink, storedRestoreLink, storeRestoreLink } from './restoreLink'

test.each([
  ['/reservation-summary/7/x', '/reservation-summary/7/x'],
  ['https://booking.example.com/apps/mobile/#/settings/theme', '/settings/theme'],
  ['fennoro://demo/R/7', 'fennoro://demo/R/7'],
  // A chat is restored even if it is open over /book and its name contains "code".
  ['/book/chat/bot/book-with-code/7', '/book/chat/bot/book-with-code/7'],
  // The start page, an abandoned booking and the sign-in pages aren't restored.
  ['/book', ''],
  ['/book?for=a', ''],
  ['https://booking.example.com/apps/mobile/#/', ''],
  ['fennoro://#/code/false/token/url/code/7/', ''],
  ['javascript:alert(1)', ''],
  ['no link', ''],
])('%s is remembered as “%s”', (link, remembered) => {
  clearRestoreLink()
  storeRestoreLink(link)
  expect(storedRestoreLink()).toBe(remembered)
})
