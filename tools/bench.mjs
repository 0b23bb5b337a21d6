// Measures the built client against the demo organisation: npm run bench, or only some measures by
// a part of their name: npm run bench -- day. The figures are for comparing; nothing fails by them.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { measureAgendaLoad, measureAgendaReload, measureSignInLoad } from './bench/measureLoad.mjs'
import { measureFloorPlan } from './bench/measureFloorPlan.mjs'
import { measureBooking, measureManyPlaces } from './bench/measureBooking.mjs'
import { measureLongDay } from './bench/measureLongDay.mjs'
import { measureFurtherPresses, measurePresses } from './bench/measurePresses.mjs'
import { measureScheduler } from './bench/measureScheduler.mjs'
import { serveCompressed } from './bench/serveCompressed.mjs'
import { ensureChromium } from './ensureChromium.mjs'
import { importSource, root } from './importSource.mjs'

/** Each takes `{ address, launch, outDir, openLarge }` and returns its figures by name. */
const measures = {
  'Sign-in form on a slow phone': measureSignInLoad,
  'Agenda on a slow phone, signed in': measureAgendaLoad,
  'The same with everything cached': measureAgendaReload,
  'Day of 1,000 reservations, on a phone’s processor': measureLongDay,
  'From a press to the next frame, on a phone’s processor': measurePresses,
  'From a press to the next frame on further pages': measureFurtherPresses,
  'Search for a place on a slow phone': measureBooking,
  'Search among 5,000 places, on a phone’s processor': measureManyPlaces,
  'Floor plan, on a phone’s processor': measureFloorPlan,
  'Scheduler, on a phone’s processor': measureScheduler,
}

const { listen } = await importSource('demo/hosting/serve.ts')
const { findChromium } = await importSource('tools/chromium.ts')
const { chromium } = await import('@playwright/test')

ensureChromium()
/**
 * A new folder for each run, so that runs at the same time don't overwrite each other's build.
 */
const folder = mkdtempSync(join(tmpdir(), 'bench-'))
const outDir = join(folder, 'client')
/**
 * Port 0 lets the system pick a free port. The server starts before the build, because the
 * compressing front needs its port, and gets the client's folder through `open` once that is
 * built.
 */
const server = await listen(0)
const front = await serveCompressed(server.port, folder)
/**
 * `openLarge` adds its servers to this list, so that the cleanup closes them too.
 */
const servers = [server, front]
try {
  console.log('Building the client …')
  await build({ root, mode: 'demo', logLevel: 'error', build: { outDir, emptyOutDir: true } })
  server.open(outDir)

  const address = `https://localhost:${front.port}/apps/mobile/`
  // Each call starts another server with the same build, so nothing is built twice. Its address is
  // plain HTTP and bypasses the compressing front.
  async function openLarge() {
    const large = await listen(0, undefined, true)
    servers.push(large)
    large.open(outDir)
    return `http://localhost:${large.port}/apps/mobile/`
  }
  // A function, so that a measure can start its own browser when it needs one.
  const launch = () => chromium.launch({ executablePath: findChromium(), args: [front.trust] })
  const wanted = process.argv.slice(2).map((word) => word.toLowerCase())
  for (const [name, measure] of Object.entries(measures)) {
    // All words must occur, in any order: "phone day" picks only the day of 1,000 reservations.
    // Without words, `every` is true for the empty list, and all measures run.
    if (!wanted.every((word) => name.toLowerCase().includes(word))) continue
    console.log(`\n${name}`)
    try {
      const figures = await measure({ address, launch, outDir, openLarge })
      for (const [figure, value] of Object.entries(figures))
        console.log(`  ${figure.padEnd(40)} ${value}`)
    } catch (error) {
      // Carry on with the other measures.
      console.error(error)
      // Only sets the code for when the process ends. Calling `process.exit` here would skip the
      // remaining measures and the cleanup below.
      process.exitCode = 1
    }
  }
} finally {
  // The servers are closed first, since they use files in the folder that is removed next.
  for (const { close } of servers) close()
  rmSync(folder, { recursive: true })
}
