import { expect, test } from '@playwright/test'
import { openSignedIn } from './people'

test('a page whose bundle failed to load opens at the next try', async ({ page }) => {
  await openSignedIn(page)
  await expect(page.locator('.reservation').first()).toBeVisible()

  await page.route('**/WeekPage*.js', (route) => route.abort())
  await page.getByRole('link', { name: 'Week' }).click()
  await expect(page.getByText('The page didn’t open. Try again.').first()).toBeVisible()
  await expect(page).toHaveURL(/#\/$/)

  await page.unroute('**/WeekPage*.js')
  await page.getByRole('link', { name: 'Week' }).click()
  await expect(page).toHaveURL(/#\/week-view$/)
  await expect(page.getByRole('button', { name: /^Refresh/ })).toBeVisible()
})

test('a page that still doesn’t come is opened by a reload', async ({ page }) => {
  await openSignedIn(page)
  await expect(page.locator('.reservation').first()).toBeVisible()
  // As after an update, which takes the former files away.
  await page.route('**/WeekPage*.js', (route) => route.abort())
  await page.getByRole('link', { name: 'Week' }).click()
  await expect(page.getByText('The page didn’t open. Try again.').first()).toBeVisible()
  const reload = page.waitForEvent('load')
  await page.getByRole('link', { name: 'Week' }).click()
  await reload
  await page.unroute('**/WeekPage*.js')
  await expect(page).toHaveURL(/#\/week-view$/)
  await expect(page.getByRole('button', { name: /^Refresh/ })).toBeVisible()
})

test('pages wait for their styles, which are fetched again after a dropped connection', async ({
  page,
}) => {
  let dropped = 0
  await page.route('**/further-styles*.css', (route) =>
    ++dropped < 3 ? route.abort() : route.continue(),
  )
  await openSignedIn(page, '#/week-view')
  await expect(page.getByRole('button', { name: /^Refresh/ })).toBeVisible()
  const rules = await page.evaluate(() =>
    [...document.styleSheets].flatMap(({ href, cssRules }) =>
      href?.includes('further-styles') ? [cssRules.length] : [],
    ),
  )
  expect(rules).toEqual([expect.any(Number)])
  expect(rules[0]).toBeGreaterThan(0)
  expect(dropped).toBe(3)
})

test('a menu whose file failed to load comes with another try', async ({ page, isMobile }) => {
  test.skip(!isMobile, 'Wide screens have it elsewhere')
  await page.route('**/TabBarMenus*.js', (route) => route.abort())
  await openSignedIn(page)
  await page.getByRole('button', { name: 'New reservation' }).click()
  const notice = page.getByRole('alert').filter({ hasText: 'didn’t load' })
  await expect(notice).toBeVisible()
  await page.unroute('**/TabBarMenus*.js')
  await notice.getByRole('button', { name: 'Try again' }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await expect(notice).toBeHidden()
})

test('nothing pushes the day aside while the application opens', async ({ page }) => {
  await page.addInitScript(() => {
    let shift = 0
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries()) shift += (entry as unknown as { value: number }).value
      document.documentElement.dataset.shift = String(shift)
    }).observe({ type: 'layout-shift', buffered: true })
  })
  await openSignedIn(page)
  await expect(page.getByText('Harbour House').first()).toBeVisible()
  const shift = await page.evaluate(() => Number(document.documentElement.dataset.shift ?? 0))
  // Names of places may still take a second line.
  expect(shift).toBeLessThan(0.05)
})

test('on a phone the tab bar stays under the settings', async ({ page, isMobile }) => {
  test.skip(!isMobile)
  await openSignedIn(page)
  const settings = page.getByRole('link', { name: 'Settings' })
  await settings.click()
  await expect(page).toHaveURL(/#\/settings$/)
  await expect(settings).toHaveAttribute('aria-current', 'page')
})

test('a plan keeps its colours in high contrast', async ({ page }) => {
  await page.emulateMedia({ forcedColors: 'active' })
  await openSignedIn(page, '#/live-view')
  const ground = page.locator('.floor-plan-ground')
  await expect(ground.locator('img')).toBeVisible()
  // Light lines on the light page would be gone.
  await expect(ground).not.toHaveClass(/is-dark/)
})

test('high contrast tells the chosen day from the others', async ({ page }) => {
  await page.emulateMedia({ forcedColors: 'active' })
  await openSignedIn(page)
  const colour = (selected: boolean) =>
    page
      .getByRole('option', { selected })
      .first()
      .evaluate((day) => getComputedStyle(day).backgroundColor)
  expect(await colour(true)).not.toBe(await colour(false))
})

test('a tablet with double text gets the pages of a phone', async ({ page, isMobile }) => {
  test.skip(isMobile)
  await page.setViewportSize({ width: 768, height: 1024 })
  await page.addInitScript(() =>
    document.addEventListener('readystatechange', () => {
      document.documentElement.style.fontSize = '200%'
    }),
  )
  await openSignedIn(page)
  await expect(page.getByRole('link', { name: 'Scan' })).toBeVisible()
  const overflow = () =>
    page.evaluate(() => document.documentElement.scrollWidth - document.documentElement.clientWidth)
  await expect(page.getByText('Harbour House').first()).toBeVisible()
  expect(await overflow()).toBe(0)
})
