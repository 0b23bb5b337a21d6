/*
 * Checks in two far-apart time zones that the agenda's current day and the week's zone label
 * follow the browser's clock.
 */
import { expect, test } from '@playwright/test'
import { openSignedIn } from './people'

// The account stays in London. On one of these two islands it is always another day.
for (const timezoneId of ['Pacific/Kiritimati', 'Pacific/Pago_Pago']) {
  test.describe(timezoneId, () => {
    test.use({ timezoneId })

    test('the agenda opens on the day that it calls today, also after the server has told the time', async ({
      page,
    }) => {
      await openSignedIn(page)
      const today = page.getByRole('option', { selected: true }).and(page.locator('[aria-current]'))
      // The browser's own date is the yardstick. The space and \b in the pattern keep day 2 from
      // matching 12 or 25.
      const day = await page.evaluate(() => new Date().getDate())
      await expect(today).toHaveAccessibleName(new RegExp(` 0?${day}\\b`))
      // The same number must still fit after a Pull response.
      await page.waitForResponse(/Pull/)
      await expect(today).toHaveAccessibleName(new RegExp(` 0?${day}\\b`))
    })

    test('the week names the zone of its times', async ({ page }) => {
      await openSignedIn(page, '#/week-view')
      const zone = timezoneId.endsWith('Kiritimati') ? 'GMT+14' : 'GMT-11'
      await expect(page.getByText(zone)).toBeVisible()
    })
  })
}
