import { onPhone } from './onPhone.mjs'

const RUNS = 5

export function measureSignInLoad(client) {
  return measureLoad(client, { selector: 'input', takesTyping: true })
}

/** This meeting always runs, so it is on the first screen whatever the page looks like. */
const agenda = {
  selector: 'h1, h2, h3, h4, button, a',
  text: 'Service design critique',
  signedIn: true,
}

export function measureAgendaLoad(client) {
  return measureLoad(client, agenda)
}

export function measureAgendaReload(client) {
  return measureLoad(client, { ...agenda, wasHere: true })
}

/** Times from the navigation until the wanted element is painted; reports medians. */
async function measureLoad(client, wanted) {
  const { wasHere, signedIn } = wanted
  const runs = []
  // Warming the cache takes ten times as long as a cached load, so those runs share one browser.
  const pages = wasHere ? RUNS : 1
  while (runs.length < RUNS)
    await onPhone(client, { wasHere, signedIn }, async ({ openPage }) => {
      for (let count = 0; count < pages; count++)
        runs.push(await loadOnce(client, wanted, await openPage()))
    })
  const median = (name) => runs.map((run) => run[name]).toSorted((a, b) => a - b)[RUNS >> 1]
  const times = runs.map(({ ready }) => Math.round(ready))
  return {
    'First paint': `${Math.round(median('painted'))} ms`,
    Usable: `${Math.round(median('ready'))} ms (${Math.min(...times)} to ${Math.max(...times)})`,
    'JavaScript until then': kilobytes(median('scriptBytes')),
    'Everything until then': `${kilobytes(median('bytes'))} in ${median('requests')} requests`,
  }
}

async function loadOnce(client, { selector, text, takesTyping }, { page, devtools }) {
  const answers = new Map()
  devtools.on('Network.responseReceived', ({ requestId, response, type }) => {
    if (response.url.startsWith('http')) answers.set(requestId, { type, bytes: 0 })
  })
  devtools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    const answer = answers.get(requestId)
    if (answer) answer.bytes = encodedDataLength
  })
  await page.goto(client.address, { waitUntil: 'commit' })
  const ready = await page.evaluate(
    ([selector, text]) => window.frameWhen(selector, text),
    [selector, text],
  )
  const arrived = [...answers.values()].filter(({ bytes }) => bytes)
  const sum = (list) => list.reduce((total, { bytes }) => total + bytes, 0)
  if (takesTyping) await proveTyping(page, selector)
  const painted = await page.evaluate(
    () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime,
  )
  await page.close()
  return {
    ready,
    painted,
    bytes: sum(arrived),
    scriptBytes: sum(arrived.filter(({ type }) => type === 'Script')),
    requests: arrived.length,
  }
}

async function proveTyping(page, selector) {
  await page.locator(selector).first().click()
  await page.keyboard.press('x')
  await page.waitForFunction((wanted) => document.querySelector(wanted)?.value === 'x', selector)
}

function kilobytes(bytes) {
  return `${(bytes / 1000).toFixed(1)} kB`
}
