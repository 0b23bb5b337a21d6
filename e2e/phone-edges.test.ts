import { expect, test, type Page } from '@playwright/test'
import { chooseOrganisation, openSignedIn } from './people'

const postures = {
  upright: { width: 390, height: 844, insets: { top: 59, right: 0, bottom: 34, left: 0 } },
  'on its side': { width: 844, height: 390, insets: { top: 0, right: 59, bottom: 21, left: 59 } },
}
type Insets = (typeof postures)['upright']['insets']

/** What can be pressed but lies under the phone's own bars or its camera, and can't be scrolled away. */
function covered(page: Page, insets: Insets) {
  return page.evaluate(({ top, right, bottom, left }) => {
    const pressable = [...document.querySelectorAll<HTMLElement>('button, a, input')]
    const found = (isCovered: (x: number, y: number) => boolean) =>
      pressable.filter((element) => {
        const box = element.getBoundingClientRect()
        const [x, y] = [box.left + box.width / 2, box.top + box.height / 2]
        // Backdrops are buttons, too.
        const isSeen = element.tabIndex >= 0 && element.contains(document.elementFromPoint(x, y))
        return isSeen && isCovered(x, y)
      })
    scrollTo(0, 0)
    const atStart = found((x, y) => y < top || x < left || x > innerWidth - right)
    scrollTo(0, document.documentElement.scrollHeight)
    const atEnd = found((_x, y) => y < top || y > innerHeight - bottom)
    return [...atStart, ...atEnd].map((element) => element.ariaLabel ?? element.innerText)
  }, insets)
}

for (const [posture, { insets, ...size }] of Object.entries(postures))
  test(`pages keep clear of the bars and the camera of an iPhone ${posture}`, async ({ page }) => {
    await page.setViewportSize(size)
    const device = await page.context().newCDPSession(page)
    await device.send('Emulation.setSafeAreaInsetsOverride', { insets })
    await page.goto('')
    // Without it, an iPhone says nothing of its bars.
    await expect(page.locator('meta[name=viewport]')).toHaveAttribute(
      'content',
      /viewport-fit=cover/,
    )
    await chooseOrganisation(page)
    await expect(page.getByLabel('Password')).toBeVisible()
    expect(await covered(page, insets)).toEqual([])

    await openSignedIn(page, '?again')
    const pages = {
      '/': page.getByRole('button', { name: /Show calendar/ }),
      '/settings/profile': page.getByRole('button', { name: 'Save', exact: true }),
      '/orvanta': page.getByRole('button', { name: 'Start booking' }),
      '/chat/bot/find-a-desk': page.getByRole('button', { name: 'Close' }),
    }
    for (const [route, sign] of Object.entries(pages)) {
      await page.evaluate((route) => (location.hash = route), route)
      await expect(sign.first()).toBeVisible()
      await expect.poll(() => covered(page, insets), route).toEqual([])
    }
  })
