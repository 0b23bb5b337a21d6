import { onPhone } from './onPhone.mjs'

const RUNS = 5

/** From each press to the next frame. */
export async function measurePresses(client) {
  const presses = {}
  for (let run = 0; run < RUNS; run++)
    await onPhone(client, { signedIn: true, slowNetwork: false }, (phone) =>
      press(phone, client.address, presses),
    )
  return Object.fromEntries(
    Object.entries(presses).map(([name, times]) => {
      times.sort((a, b) => a - b)
      return [name, `${times[times.length >> 1]} ms (${times[0]} to ${times.at(-1)})`]
    }),
  )
}

/** What people press on the way to a desk for another day. */
async function press({ page }, address, presses) {
  const dialog = page.getByRole('dialog')
  const button = (name, within = page) => within.getByRole('button', { name }).first()
  await page.addInitScript(noteAnswers)
  await page.goto(address, { waitUntil: 'commit' })
  await page.getByText('Service design critique').first().waitFor()
  await rest()

  await tap('A reservation', button('Service design critique'))
  await tap('Its panel’s close button', button('Close', dialog))
  await tap('A reservation’s options', button('Options'))
  await page.keyboard.press('Escape')
  await rest()
  await tap('The month', button(/^Date|calendar/i))
  await page.keyboard.press('Escape')
  await rest()
  await tap('Another day', page.getByRole('option', { selected: false }).last())
  await tap('New reservation', button('New reservation'))
  await tap('A booking form', button('All day', dialog))
  await page.locator('main h3 button').first().waitFor()
  await rest()
  await tap('Sort by', button('Sort by'))
  await page.keyboard.press('Escape')
  await rest()
  await tap('A place', page.locator('main h3 button').first())

  async function tap(name, target) {
    await page.evaluate(() => (window.slowestAnswer = 0))
    await target.tap()
    await rest()
    ;(presses[name] ??= []).push(await page.evaluate(() => Math.round(window.slowestAnswer)))
  }

  /** Until whatever a press has begun is done. */
  function rest() {
    return page.waitForTimeout(1500)
  }
}

/** Runs in the page. Browsers tell these times in steps of 8 ms, and none below 16. */
function noteAnswers() {
  window.slowestAnswer = 0
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries())
      window.slowestAnswer = Math.max(window.slowestAnswer, duration)
  }).observe({ type: 'event', durationThreshold: 16 })
}
