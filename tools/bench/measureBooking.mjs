import { longestStandstill, noteStandstills } from './standstills.mjs'
import { onPhone } from './onPhone.mjs'

const RUNS = 3
/** The name of a place among the results. */
const PLACE = 'main h3 button'

/** Times the first results after a tap on a form, and re-sorted results after their response. */
export async function measureBooking(client) {
  const runs = []
  for (let run = 0; run < RUNS; run++) runs.push(await bookOnce(client))
  const figure = (name) => {
    const times = runs.map((run) => Math.round(run[name])).toSorted((a, b) => a - b)
    return `${times[RUNS >> 1]} ms (${times[0]} to ${times.at(-1)})`
  }
  return {
    'First places after the tap on a form': figure('opened'),
    'New places after the answer': figure('changed'),
  }
}

async function bookOnce(client) {
  return onPhone(client, { signedIn: true }, async ({ page }) => {
    await page.goto(client.address, { waitUntil: 'commit' })
    await openMenu(page)
    const opened = await untilPlaces(page, () =>
      menu(page).getByRole('button', { name: 'Meeting rooms' }).tap(),
    )
    // Let the page's other requests finish.
    await page.waitForTimeout(3000)
    await page.getByRole('button', { name: 'Sort by' }).tap()
    await page.getByRole('option', { name: /Name, Z to A/ }).tap()
    await page.evaluate(() => performance.clearResourceTimings())
    const shown = await untilPlaces(page, () => page.getByRole('button', { name: 'Done' }).tap())
    const answered = await page.evaluate(() => {
      const entries = performance.getEntriesByType('resource')
      const answer = entries.find(({ name }) => name.endsWith('QueryLocationInfo'))
      return answer.responseEnd - window.tappedAt
    })
    return { opened, changed: shown - answered }
  })
}

/** Scoped to the dialog, since the agenda has the same buttons below its reservations. */
const menu = (page) => page.getByRole('dialog', { name: 'New reservation' })

async function openMenu(page) {
  await page.getByText('Service design critique').first().waitFor()
  // Pause as a user would, to read the page.
  await page.waitForTimeout(3000)
  await page.getByRole('button', { name: 'New reservation' }).tap()
  await menu(page).getByRole('button', { name: 'Meeting rooms' }).waitFor()
  await page.waitForTimeout(1000)
}

/** Milliseconds from a tap to the frame with places that weren't there before it. */
async function untilPlaces(page, tap) {
  await page.evaluate((selector) => {
    window.tappedAt = undefined
    document.addEventListener('click', () => (window.tappedAt = performance.now()), {
      capture: true,
      once: true,
    })
    for (const old of document.querySelectorAll(selector)) old.dataset.old = ''
  }, PLACE)
  await tap()
  const shown = await page.evaluate(
    (selector) => window.frameWhen(`${selector}:not([data-old])`),
    PLACE,
  )
  return shown - (await page.evaluate(() => window.tappedAt))
}

/** Measures long tasks while scrolling through the results in a large organisation. */
export async function measureManyPlaces(client) {
  const address = await client.openLarge()
  const large = { ...client, address }
  return onPhone(large, { signedIn: true, slowNetwork: false }, async ({ page }) => {
    await page.addInitScript(noteStandstills)
    await page.goto(address, { waitUntil: 'commit' })
    await page.getByRole('button', { name: 'New reservation' }).waitFor()
    await page.waitForTimeout(5000)
    await page.getByRole('button', { name: 'New reservation' }).tap()
    await menu(page).getByRole('button', { name: 'Desks' }).tap()
    await page.locator(PLACE).first().waitFor()
    const clear = page.getByRole('button', { name: 'Clear', exact: true })
    if (await clear.isVisible()) await clear.tap()
    await page.waitForTimeout(3000)
    await longestStandstill(page)
    const { rows, end } = await page.evaluate(scrollOn, PLACE)
    return {
      'Places scrolled through': `${rows}, of ${end}`,
      'Longest standstill while scrolling': await longestStandstill(page),
    }
  })
}

/** Runs in the page: scrolls half a screen per frame, and presses "Load more" at the bottom. */
async function scrollOn(selector) {
  const status = document.querySelector('main [role=status]')
  const results = document.querySelector('main section[aria-busy]')
  const end = status.textContent
  const started = performance.now()
  while (performance.now() - started < 8_000) {
    scrollBy(0, innerHeight / 2)
    await new Promise(requestAnimationFrame)
    const isLoading = results.ariaBusy === 'true'
    const { scrollHeight } = document.documentElement
    if (isLoading || scrollY + innerHeight < scrollHeight - 1) continue
    const more = [...results.querySelectorAll(':scope > div > button')].find((button) =>
      button.textContent.includes('Load more'),
    )
    if (!more) break
    more.click()
  }
  return { rows: document.querySelectorAll(selector).length, end }
}
