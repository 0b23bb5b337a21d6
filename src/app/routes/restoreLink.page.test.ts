import { expect, test } from 'vitest'
import { clearRestoreLink, storedRestoreLink, storeRestoreLink } from './restoreLink'

test.each([
  ['/reservation-summary/7/x', '/reservation-summary/7/x'],
  ['https://booking.example.com/apps/mobile/#/settings/theme', '/settings/theme'],
  ['fennoro://demo/R/7', 'fennoro://demo/R/7'],
  // A chat may be named after what belongs to the sign-in, and lie over a booking.
  ['/book/chat/bot/book-with-code/7', '/book/chat/bot/book-with-code/7'],
  // Neither the start page nor a booking that was given up, nor what belongs to the sign-in comes back.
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
