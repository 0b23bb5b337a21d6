import { join } from 'node:path'
import { build } from 'vite'
import { root } from '../importSource.mjs'
import { onPhone } from './onPhone.mjs'

const page = 'tools/bench/scheduler.html'
const RUNS = 3

/** Measures the grid alone, as the page shows at most 100 places; then the page's script size. */
export async function measureScheduler({ address, launch, outDir }) {
  await build({
    root,
    mode: 'demo',
    logLevel: 'error',
    build: { outDir, emptyOutDir: false, rolldownOptions: { input: join(root, page) } },
  })
  const alone = { address: address + page, launch }
  const runs = []
  for (let run = 0; run < RUNS; run++) runs.push(await measureGrid(alone))
  const spread = (name) => {
    const sorted = runs.map((run) => run[name]).toSorted((a, b) => a - b)
    return `${sorted[RUNS >> 1]} ms (${sorted[0]} to ${sorted.at(-1)})`
  }
  const frames = runs.flatMap((run) => run.frames).toSorted((a, b) => a - b)
  const share = frames[Math.floor(frames.length * 0.95)]
  return {
    '300 places, 3,000 reservations after data': spread('standing'),
    'A frame while it scrolls': `${frames[frames.length >> 1]} ms, 95 % within ${share} ms, longest ${frames.at(-1)} ms`,
    'One changed reservation on screen': spread('changing'),
    'JavaScript of the page and its side panel': await measureScripts({ address, launch }),
  }
}

async function measureGrid(client) {
  return onPhone(client, { slowNetwork: false }, async ({ page }) => {
    // A desktop viewport, since a phone shows only two places.
    await page.setViewportSize({ width: 1440, height: 900 })
    await page.goto(client.address)
    await page.waitForLoadState('networkidle')
    const standing = await page.evaluate(async () => {
      const start = performance.now()
      window.showDay()
      return Math.round((await window.frameWhen('.lane-event .calendar-card-text')) - start)
    })
    await page.waitForTimeout(1000)
    const changing = await page.evaluate(async () => {
      const start = performance.now()
      window.changeOne()
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      return Math.round(performance.now() - start)
    })
    await page.waitForTimeout(500)
    return { standing, changing, frames: await page.evaluate(scroll) }
  })
}

/** Runs in the page: scrolls two places per three frames for 2 s; returns the frame times in ms. */
async function scroll() {
  const grid = document.querySelector('.lane-grid')
  const frames = []
  const end = performance.now() + 2000
  let last = await new Promise(requestAnimationFrame)
  while (last < end) {
    grid.scrollBy(130, 0)
    const now = await new Promise(requestAnimationFrame)
    frames.push(Math.round(now - last))
    last = now
  }
  return frames
}

async function measureScripts(client) {
  return onPhone(client, { signedIn: true, slowNetwork: false }, async ({ page }) => {
    await page.goto(client.address)
    // Wait for the chunks that load after the agenda anyway, so that they aren't counted.
    await page.waitForTimeout(8000)
    const scripts = () =>
      page.evaluate(() =>
        performance
          .getEntriesByType('resource')
          .filter(({ name }) => name.endsWith('.js'))
          .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
      )
    const before = await scripts()
    await page.evaluate(() => (location.hash = '#/scheduler'))
    await page.evaluate(() => window.frameWhen('.lane-event .calendar-card-text'))
    return `${(((await scripts()) - before) / 1000).toFixed(1)} kB`
  })
}
