import { statSync } from 'node:fs'
import { join } from 'node:path'
import { build } from 'vite'
import { root } from '../importSource.mjs'
import { onPhone } from './onPhone.mjs'

const page = 'tools/bench/floorPlan.html'
const RUNS = 3

/** The map alone on a page, since other parts of a screen would blur its figures. */
export async function measureFloorPlan({ address, launch, outDir }) {
  const { output } = await build({
    root,
    mode: 'demo',
    logLevel: 'error',
    build: { outDir, emptyOutDir: false, rolldownOptions: { input: join(root, page) } },
  })
  const client = { address: address + page, launch }
  const usual = await measurePlan(client, 500)
  const huge = await measurePlan(client, 2000)
  return {
    'JavaScript of the map': `${(mapBytes(output, outDir) / 1000).toFixed(1)} kB`,
    'Plan of 500 places after its data': usual.standing,
    'A frame while it moves': usual.moving,
    'One changed place on screen': usual.changing,
    'Plan of 2,000 places after its data': huge.standing,
    'A frame while that moves': huge.moving,
  }
}

/** The map's compressed size, without the chunks that every page has loaded already. */
function mapBytes(output, outDir) {
  const chunkOf = (name) => output.find(({ fileName }) => fileName === name)
  const entry = output.find(({ isEntry }) => isEntry)
  const map = output.find(({ facadeModuleId }) => facadeModuleId?.endsWith('/maps/FloorPlan.ts'))
  const files = new Set([map.fileName])
  for (const file of files) for (const name of chunkOf(file).imports) files.add(name)
  return [...files]
    .filter((name) => name !== entry.fileName && !entry.imports.includes(name))
    .reduce((sum, name) => sum + statSync(join(outDir, `${name}.br`)).size, 0)
}

async function measurePlan(client, count) {
  const runs = []
  for (let run = 0; run < RUNS; run++) runs.push(await measureOnce(client, count))
  const spread = (name) => {
    const sorted = runs.map((run) => run[name]).toSorted((a, b) => a - b)
    return `${sorted[RUNS >> 1]} ms (${sorted[0]} to ${sorted.at(-1)})`
  }
  const frames = runs.flatMap(({ frames }) => frames).toSorted((a, b) => a - b)
  return {
    standing: spread('standing'),
    changing: spread('changing'),
    moving: `${frames[frames.length >> 1]} ms, 95 % within ${frames[Math.floor(frames.length * 0.95)]} ms, longest ${frames.at(-1)} ms`,
  }
}

async function measureOnce(client, count) {
  return onPhone(client, { slowNetwork: false }, async ({ page, devtools }) => {
    await page.goto(client.address)
    // Let the map library load first; in the application it loads in parallel with the plan's data.
    await page.waitForLoadState('networkidle')
    const picture = `${new URL(client.address).origin}/webapi/Image/plans/3`
    const standing = await page.evaluate(
      async ([picture, count]) => {
        const start = performance.now()
        window.showPlan(picture, count)
        return Math.round((await window.frameWhen('.floor-plan canvas')) - start)
      },
      [picture, count],
    )
    await page.waitForTimeout(500)
    const changing = await page.evaluate(async () => {
      const start = performance.now()
      window.takeOnePlace()
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      return Math.round(performance.now() - start)
    })
    await page.waitForTimeout(500)
    const frames = await drag(page, devtools)
    return { standing, changing, frames }
  })
}

/** Drags back and forth for two seconds; returns each frame's duration in milliseconds. */
async function drag(page, devtools) {
  const touch = (type, x) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x, y: 400 }],
    })
  await touch('touchStart', 200)
  await touch('touchMove', 210)
  const frames = page.evaluate(async () => {
    const frames = []
    const end = performance.now() + 2000
    let last = await new Promise(requestAnimationFrame)
    while (last < end) {
      const now = await new Promise(requestAnimationFrame)
      frames.push(Math.round(now - last))
      last = now
    }
    return frames
  })
  const end = Date.now() + 2000
  for (let step = 0; Date.now() < end; step++)
    await touch('touchMove', 200 + 150 * Math.sin(step / 15))
  await touch('touchEnd')
  return frames
}
