import { expect, test, type Page } from '@playwright/test'
import { openSignedIn } from './people'

/** Moves a finger as a person would, so that the browser may take the gesture for itself. */
async function swipe(page: Page, from: { x: number; y: number }, by: number) {
  const devtools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: x === undefined ? [] : [{ x, y: from.y }],
    })
  await touch('touchStart', from.x)
  for (let step = 1; step <= 10; step++) await touch('touchMove', from.x + (by * step) / 10)
  await touch('touchEnd')
}

test('a finger moves through days and weeks, and the page through the day', async ({
  page,
  isMobile,
}) => {
  test.skip(!isMobile)
  await openSignedIn(page)
  await expect(page.getByText('Harbour House').first()).toBeVisible()
  const chosen = page.getByRole('option', { selected: true })
  const weekday = () =>
    chosen.evaluate((day) => [...(day.parentElement?.children ?? [])].indexOf(day))
  // From the middle of the week there is a day on either side.
  await page.getByRole('option').nth(3).tap()
  await expect.poll(weekday).toBe(3)
  await page.waitForTimeout(500)

  // On the day's first line: further down, the row of desks may take the swipe for its own scrolling.
  const header = await page.locator('main header').first().boundingBox()
  const y = (header?.y ?? 0) + (header?.height ?? 0) + 30
  await swipe(page, { x: 330, y }, -220)
  await expect.poll(weekday).toBe(4)
  await swipe(page, { x: 60, y }, 220)
  await expect.poll(weekday).toBe(3)

  const date = await chosen.textContent()
  await swipe(page, { x: 330, y: 50 }, -220)
  await expect(chosen).not.toHaveText(date ?? '')
  expect(await weekday()).toBe(3)
})
