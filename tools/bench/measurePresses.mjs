import { onPhone, untilSaved } from './onPhone.mjs'

/** What is pressed on each further page, by its address. */
const FURTHER = {
  '/week-view': ['Next day', 'Colleagues'],
  '/live-view': ['Layers'],
  // Its filters are named after the kind of booking.
  '/scheduler': ['Next day', 'Meeting rooms'],
  '/settings/working-days': ['Sat'],
  '/orvanta/home-page': ['Choose days'],
  '/orvanta/work-preference': ['Sat'],
}

/** From each press to the next frame, on the way to a desk for another day. */
export function measurePresses(client) {
  return measure(client, pressOnWay)
}

export function measureFurtherPresses(client) {
  return measure(client, pressFurther)
}

async function measure(client, press) {
  const presses = {}
  await onPhone(client, { signedIn: true, slowNetwork: false }, async ({ page }) => {
    await page.addInitScript(noteAnswers)
    await page.goto(client.address, { waitUntil: 'commit' })
    await page.getByText('Service design critique').first().waitFor()
    await rest(page)
    await press(page, async (name, target) => {
      await page.evaluate(() => (window.slowestAnswer = 0))
      await target.tap()
      await rest(page)
      presses[name] = `${await page.evaluate(() => Math.round(window.slowestAnswer))} ms`
    })
  })
  return presses
}

/** Waits for the effects of a press to finish. */
function rest(page) {
  return page.waitForTimeout(1200)
}

async function pressFurther(page, tap) {
  for (const [address, names] of Object.entries(FURTHER)) {
    await page.evaluate((to) => (location.hash = to), address)
    for (const name of names) {
      const main = page.locator('main')
      const day = main.getByRole('option', { name })
      const button = main.getByRole('button', { name }).or(day).first()
      await button.waitFor()
      await rest(page)
      await tap(`${address}: ${name}`, button)
      await page.keyboard.press('Escape')
    }
  }
  // The application reopens on the last visited page, so go back to the agenda.
  await page.evaluate(() => (location.hash = '/'))
  await untilSaved(page)
}

async function pressOnWay(page, tap) {
  const dialog = page.getByRole('dialog')
  const button = (name, within = page) => within.getByRole('button', { name }).first()

  await tap('A reservation', button('Service design critique'))
  await tap('Its panel’s close button', button('Close', dialog))
  await tap('A reservation’s options', button('Options'))
  await page.keyboard.press('Escape')
  await rest(page)
  await tap('The month', button(/^Date|calendar/i))
  // On to next week: of this one, no day may be left.
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await rest(page)
  await tap('Another day', page.getByRole('option', { selected: false }).last())
  await tap('New reservation', button('New reservation'))
  await tap('A booking form', button('All day', dialog))
  await page.locator('main h3 button').first().waitFor()
  await rest(page)
  await tap('Sort by', button('Sort by'))
  await page.keyboard.press('Escape')
  await rest(page)
  await tap('A place', page.locator('main h3 button').first())
}

/** Runs in the page. Browsers report event durations in steps of 8 ms, and none below 16. */
function noteAnswers() {
  window.slowestAnswer = 0
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries())
      window.slowestAnswer = Math.max(window.slowestAnswer, duration)
  }).observe({ type: 'event', durationThreshold: 16 })
}
